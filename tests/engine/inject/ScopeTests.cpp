/*
 * Pins down how scopes find, create, call and dispose services. A table of cases registers
 * services in an outer scope "Game" and its child "Level", then compares an answer or an error's
 * sentence. The stories after it let services write into a shared Diary, whose text shows the
 * exact order of construction, role calls and disposal. Disposing and freeing are separate steps:
 * a disposed scope keeps its memory until ReleaseDisposed, and longer while tasks of its objects
 * still wait.
 */
#include "engine/async/CompletionSource.h"
#include "engine/async/FrameLoop.h"
#include "engine/async/TaskPromise.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/inject/Builder.h"
#include "engine/inject/Factory.h"
#include "engine/inject/Lazy.h"

#include <array>
#include <gtest/gtest.h>
#include <string>
#include <vector>

using namespace Engine;

namespace
{

using Install = void (*)(Builder& builder);

// Who gets what

class IGun
{
public:
    virtual ~IGun() = default;
    virtual std::string Name() const = 0;
};

struct Cannon : Living, IGun
{
    explicit Cannon(std::string name) : Label(std::move(name)) {}

    std::string Name() const override { return Label; }

    std::string Label;
};

struct LongCannon : Cannon
{
    LongCannon() : Cannon("long") {}
};

struct Tank : Living
{
    // Keeps the gun it was given, which tells the cases whose scope was asked.
    explicit Tank(IGun& gun) : Gun(gun) {}

    IGun& Gun;
};

struct Arsenal
{
    // Joins the names in the order in which All hands out the guns.
    explicit Arsenal(All<IGun> guns)
    {
        for (const IGun& gun : guns)
            Names += gun.Name() + " ";
    }

    std::string Names;
};

struct Crew
{
    // Mixes values, references and a shared pointer, to show which source fills which kind of
    // parameter.
    Crew(std::string driver, const std::string& gunner, int years, const Cannon& cannon, std::shared_ptr<Cannon> shared)
        : Names(driver + " " + gunner + " " + std::to_string(years) + " " + cannon.Label + " " + shared->Label)
    {}

    std::string Names;
};

// Gunner and Loader need each other in their constructors, so neither can be made first.
struct Gunner;

struct Loader
{
    explicit Loader(Gunner&) {}
};

struct Gunner
{
    explicit Gunner(Loader&) {}
};

struct Radio;

struct Antenna
{
    // Must not use the radio yet: it is made after the antenna that it needs.
    explicit Antenna(Lazy<Radio> radio) : Other(radio) {}

    Lazy<Radio> Other;
};

struct Radio
{
    explicit Radio(Antenna& antenna) : Other(antenna) {}

    Antenna& Other;
};

struct Shell : Living
{
    // The name and weight come from the caller of the factory, the gun from the scope.
    Shell(std::string_view name, int weight, IGun& gun) : Label(std::string(name) + std::to_string(weight) + gun.Name())
    {}

    std::string Label;
};

struct Depot
{
    Depot(Factory<Shell> shells, Scope& scope) : Label(shells.Create("shell", 5)->Label + scope.Name()) {}

    std::string Label;
};

// The gun is found as IGun and still as Cannon.
void AddGun(Builder& builder, std::string name)
{
    builder.Add<Cannon>().As<IGun>().With(std::move(name));
}

struct Case
{
    const char* What;
    // Null where a scope registers nothing of its own.
    Install Outer;
    Install Inner;
    std::string (*Ask)(Scope& inner);
    const char* Answer; // or the sentence of the error
};

// An error names the scopes that were searched. Tank as a singleton of Game looks just there,
// while a question put to Level names "Level, Game".
const Case cases[] = {
    {"the last one of the nearest scope answers", [](Builder& builder) { AddGun(builder, "outer"); },
     [](Builder& builder) { AddGun(builder, "first"), AddGun(builder, "last"); },
     [](Scope& scope) { return scope.Get<IGun>().Name() + " " + scope.Get<Cannon>().Name(); }, "last last"},
    {"all answer, from the inside out", [](Builder& builder) { AddGun(builder, "c"), AddGun(builder, "d"); },
     [](Builder& builder) { AddGun(builder, "a"), AddGun(builder, "b"), builder.Add<Arsenal>(); },
     [](Scope& scope) { return scope.Get<Arsenal>().Names; }, "a b c d "},
    {"a singleton sees what its own scope sees",
     [](Builder& builder) { AddGun(builder, "outer"), builder.Add<Tank>(); },
     [](Builder& builder) { AddGun(builder, "inner"); }, [](Scope& scope) { return scope.Get<Tank>().Gun.Name(); },
     "outer"},
    {"a scoped service is that of the scope that asks",
     [](Builder& builder) { AddGun(builder, "outer"), builder.Add<Tank>(Lifetime::Scoped); },
     [](Builder& builder) { AddGun(builder, "inner"); },
     [](Scope& scope) {
         // Two requests with equal addresses mean one shared object.
         return scope.Get<Tank>().Gun.Name() + (&scope.Get<Tank>() == &scope.Get<Tank>() ? ", the same" : ", another");
     },
     "inner, the same"},
    {"a transient service is new for each taker",
     [](Builder& builder) { AddGun(builder, "outer"), builder.Add<Tank>(Lifetime::Transient); },
     [](Builder& builder) { AddGun(builder, "inner"); },
     [](Scope& scope) {
         // The scope keeps both transient objects, so their addresses differ.
         return scope.Get<Tank>().Gun.Name() + (&scope.Get<Tank>() == &scope.Get<Tank>() ? ", the same" : ", another");
     },
     "inner, another"},
    {"values go to the parameters of their types, in order",
     [](Builder& builder) {
         // The strings fill the string parameters in turn, though a number stands between them.
         // The pointer to "one" is used up by the reference to a Cannon, so the shared pointer
         // comes from the scope: "two".
         builder.Add<Crew>().With(std::string("Ann"), 3, std::string("Bob"), std::make_shared<Cannon>("one"));
         builder.Use(std::make_shared<Cannon>("two"));
     },
     {},
     [](Scope& scope) { return scope.Get<Crew>().Names; },
     "Ann Bob 3 one two"},
    {"a given object answers for its class at run time, too",
     [](Builder& builder) {
         // The pointer's type is Cannon but the object is a LongCannon; AsItself registers it
         // under the class that it really has.
         builder.Use(std::shared_ptr<Cannon>(std::make_shared<LongCannon>())).As<IGun>().AsItself();
     },
     {},
     [](Scope& scope) { return scope.Get<LongCannon>().Name() + scope.Get<IGun>().Name(); },
     "longlong"},
    {"a function makes a service",
     [](Builder& builder) {
         AddGun(builder, "inside");
         // Asks for Cannon on purpose. The last registration answers for IGun, so asking for that
         // would lead back into this function.
         builder.Make<IGun>(
             [](Scope& scope) { return std::make_unique<Cannon>("around " + scope.Get<Cannon>().Label); });
     },
     {},
     [](Scope& scope) { return scope.Get<IGun>().Name(); },
     "around inside"},
    {"a lazy service opens a circle",
     [](Builder& builder) { builder.Add<Antenna>(), builder.Add<Radio>(); },
     {},
     [](Scope& scope) {
         // Follows the lazy radio back to its antenna, which must be the one that the walk began
         // with.
         return std::string(&scope.Get<Antenna>().Other->Other == &scope.Get<Antenna>() ? "closed" : "open");
     },
     "closed"},
    {"a factory takes values first, then services of its taker's scope",
     [](Builder& builder) { AddGun(builder, "outer"), builder.Add<Depot>(Lifetime::Scoped); },
     [](Builder& builder) { AddGun(builder, "inner"); }, [](Scope& scope) { return scope.Get<Depot>().Label; },
     "shell5innerLevel"},

    {"nobody answers",
     {},
     {},
     [](Scope& scope) { return scope.Get<IGun>().Name(); },
     "IGun isn't registered in Level, Game."},
    {"nobody answers a service",
     [](Builder& builder) { builder.Add<Tank>(); },
     {},
     [](Scope& scope) { return scope.Get<Tank>().Gun.Name(); },
     "Tank needs IGun, which isn't registered in Game."},
    {"a circle",
     [](Builder& builder) { builder.Add<Gunner>(), builder.Add<Loader>(); },
     {},
     [](Scope& scope) { return std::string(scope.Find<Loader>() ? "made" : "none"); },
     "Loader needs Gunner needs Loader. One of them must take the other as Lazy."},
    {"a value that nobody takes",
     [](Builder& builder) { builder.Add<LongCannon>().With(1.5f); },
     {},
     [](Scope& scope) { return scope.Get<LongCannon>().Name(); },
     "LongCannon was given a value of type float that its constructor doesn't take."},
    {"a service can't be shared",
     [](Builder& builder) {
         AddGun(builder, "gun");
         // Leaves the shared pointer to the scope, which owns its gun alone and refuses to share
         // it.
         builder.Add<Crew>().With(std::string("Ann"), 3, std::string("Bob"));
     },
     {},
     [](Scope& scope) { return scope.Get<Crew>().Names; },
     "Cannon belongs to its scope and can't be shared: take it by reference."},
    {"an asset that is missing",
     [](Builder& builder) { builder.Use(std::shared_ptr<Cannon>()); },
     {},
     [](Scope&) { return std::string(); },
     "Cannon was given as a null pointer."},
};

TEST(Scope, AnswersAsRegistered)
{
    for (const Case& each : cases)
    {
        SCOPED_TRACE(each.What);
        std::string answer;
        try
        {
            // Building stands inside the try as well, because some cases fail there, such as the
            // null pointer.
            const auto game = Scope::CreateOutermost([&](Builder& builder) {
                builder.Name("Game");
                if (each.Outer) each.Outer(builder);
            });
            answer = each.Ask(game->CreateChild([&](Builder& builder) {
                builder.Name("Level");
                if (each.Inner) each.Inner(builder);
            }));
        }
        catch (const Error& error)
        {
            answer = error.Sentence();
        }
        EXPECT_EQ(answer, each.Answer);
    }
}

// Who is called when

struct Diary : Living
{
    void Note(std::string_view text) { Text.append(text).append(" "); }

    // Empties the diary, so each comparison sees just what happened since the one before.
    std::string Take() { return std::exchange(Text, {}); }

    std::string Text;
    // Keeps a task whose maker's constructor failed, so that its end can still be watched.
    Task<> Waiting;
};

struct Quiet : Living, IDisposable
{
    Quiet(Diary& diary, std::string name) : Story(diary), Name(std::move(name)) { Story.Note("+" + Name); }

    // Writes "?" if the object isn't marked as destroyed yet. The "-" in the expected texts thus
    // shows that the scope sets the mark before it calls Dispose.
    void Dispose() override { Story.Note((IsDestroyed() ? "-" : "?") + Name); }

    Diary& Story;
    std::string Name;
};

struct Busy : Quiet,
              IInitializable,
              IPostInitializable,
              IStartable,
              IFixedTickable,
              ITickable,
              ILateTickable,
              IPostLateTickable
{
    using Quiet::Quiet;

    // Notes the call, then runs Next once. Next is emptied first, so an action that throws or
    // disposes its own service isn't repeated.
    void Say(const char* what)
    {
        Story.Note(what + Name);
        if (auto action = std::exchange(Next, nullptr)) action();
    }

    void Initialize() override { Say("init:"); }

    void PostInitialize() override { Say("post:"); }

    void Start() override { Say("start:"); }

    void FixedTick() override { Say("fixed:"); }

    void Tick() override { Say("tick:"); }

    void LateTick() override { Say("late:"); }

    void PostLateTick() override { Say("postlate:"); }

    std::function<void()> Next;
};

struct Eager : Busy
{
    // Takes a Quiet just to have it made earlier, even if that was registered later.
    Eager(Diary& diary, Quiet&, std::string name) : Busy(diary, std::move(name)) {}
};

struct Late : Busy
{
    Late(Diary& diary) : Busy(diary, "late") {}
};

/// Does something when it is disposed.
struct Ender : Living, IInitializable, IDisposable
{
    Ender(Diary& diary, std::function<void()> last) : Story(diary), Last(std::move(last)) {}

    // Does nothing, but having a role to be called makes the scope create the Ender at once. A
    // service that is merely disposable, like Quiet, waits until somebody takes it.
    void Initialize() override {}

    // The two notes frame whatever Last sets off, so nested disposals show up between them.
    void Dispose() override
    {
        Story.Note("ending");
        Last();
        Story.Note("ended");
    }

    Diary& Story;
    std::function<void()> Last;
};

class ScopeStory : public testing::Test
{
protected:
    // Plays one whole frame: the four phases in their order, then the release of what was
    // disposed.
    void TickFrame()
    {
        for (const TickPhase phase : {TickPhase::Fixed, TickPhase::Update, TickPhase::Late, TickPhase::PostLate})
            game->Tick(phase);
        game->ReleaseDisposed();
    }

    /// A scope with one service that is called.
    static Scope::Install With(const char* name)
    {
        return [name](Builder& builder) { builder.Add<Busy>().With(std::string(name)); };
    }

    // Declared before the scope and so destroyed after it: services may still write while the
    // scope ends.
    Diary diary;
    std::shared_ptr<Scope> game = Scope::CreateOutermost([this](Builder& builder) { builder.Use(diary); });
};

TEST_F(ScopeStory, RolesAreCalledInOrderOfRegistration)
{
    Scope& level = game->CreateChild([](Builder& builder) {
        builder.Add<Eager>().With(std::string("a"));
        // Transient, so nothing is made until somebody asks.
        builder.Add<Late>(Lifetime::Transient);
        builder.Add<Busy>().With(std::string("b"));
        builder.Add<Quiet>().With(std::string("q"));
        builder.OnBuilt([](Scope& scope) { scope.Get<Diary>().Note("built"); });
    });
    // "q" comes first because Eager needs it. The built callback runs before the first Initialize,
    // and PostInitialize waits until both services are initialized.
    EXPECT_EQ(diary.Take(), "+q +a +b built init:a init:b post:a post:b ");
    level.CreateChild(With("c"));
    EXPECT_EQ(diary.Take(), "+c init:c post:c ");

    TickFrame();
    // Start comes once, right before the first phase that the service takes part in. In each phase
    // the outer scope is through before its child begins.
    EXPECT_EQ(diary.Take(), "start:a start:b fixed:a fixed:b start:c fixed:c tick:a tick:b tick:c late:a late:b late:c "
                            "postlate:a postlate:b postlate:c ");
    // A service made after the build is initialized on the spot; its Start waits for the next
    // phase.
    level.Get<Late>();
    EXPECT_EQ(diary.Take(), "+late init:late post:late ");
    game->Tick(TickPhase::Update);
    EXPECT_EQ(diary.Take(), "start:late tick:a tick:b tick:late tick:c ");
    level.Dispose();
    // The child scope goes first, then the services in the reverse order of their making.
    EXPECT_EQ(diary.Take(), "-c -late -b -a -q ");
    TickFrame();
    EXPECT_EQ(diary.Take(), "");
}

TEST_F(ScopeStory, ScopesComeAndGoInsideCalls)
{
    Scope& level = game->CreateChild(With("level"));
    Scope& battle = level.CreateChild([](Builder& builder) {
        builder.Add<Busy>().With(std::string("a"));
        builder.Add<Eager>().With(std::string("b"));
        builder.Add<Quiet>().With(std::string("q"));
    });
    TickFrame();
    diary.Take();

    // Get<Busy> finds "a" although "b" was added later: an Eager answers for its own class, not
    // for its base.
    battle.Get<Busy>().Next = [&] { game->CreateChild(With("new")); };
    game->Tick(TickPhase::Update);
    // The new scope is built in the middle of the call but isn't ticked in the phase already
    // running.
    EXPECT_EQ(diary.Take(), "tick:level tick:a +new init:new post:new tick:b ");

    // After this, "b" isn't ticked any more, though the phase was on its way to it.
    battle.Get<Busy>().Next = [&] { battle.Dispose(); };
    game->Tick(TickPhase::Update);
    EXPECT_EQ(diary.Take(), "tick:level tick:a -b -q -a start:new tick:new ");

    // A service ends the scope around its own while it is being disposed itself.
    const Ref<Scope> around = level;
    Scope& second = level.CreateChild([&](Builder& builder) {
        builder.Add<Busy>().With(std::string("x"));
        // Made last and thus disposed first, while "x" is still waiting for its turn.
        builder.Add<Ender>().With(std::function<void()>([&] { around->Dispose(); }));
    });
    diary.Take();
    second.Dispose();
    // The inner call finishes the scope already being disposed, then its parent, before the Ender
    // goes on. None of them is disposed twice.
    EXPECT_EQ(diary.Take(), "ending -x -level ended ");
    EXPECT_FALSE(around);
}

TEST_F(ScopeStory, AnErrorEndsTheBuild)
{
    // Takes whatever arguments it is given, so it fits as a built callback and as Next alike.
    const auto fail = [](auto&&...) -> int { throw InvalidDataError("Broken."); };
    // Three moments to fail: while a service is made, after the build, and in a service's
    // Initialize.
    const Scope::Install installs[] = {
        [&](Builder& builder) { builder.Make<Busy>([&](Scope&) { return fail(), std::unique_ptr<Busy>(); }); },
        [&](Builder& builder) { builder.OnBuilt(fail); },
        [&](Builder& builder) {
            builder.Add<Busy>().With(std::string("b"));
            // Finds "b", the later of the two, so "a" has already been initialized when the error
            // comes.
            builder.OnBuilt([&](Scope& scope) { scope.Get<Busy>().Next = fail; });
        }};
    for (const Scope::Install& install : installs)
    {
        EXPECT_THROW(game->CreateChild([&](Builder& builder) {
            builder.Add<Busy>().With(std::string("a"));
            install(builder);
        }),
                     InvalidDataError);
        // "a" was made first, so its disposal has to be the last note of each failed build.
        EXPECT_TRUE(diary.Text.ends_with("-a ")) << diary.Text;
        diary.Take();
    }
    // Nothing of the failed scopes may be left to call.
    TickFrame();
    EXPECT_EQ(diary.Take(), "");
}

TEST_F(ScopeStory, AnErrorDuringACallIsLogged)
{
    Scope& level = game->CreateChild([](Builder& builder) {
        builder.Add<Busy>().With(std::string("a"));
        builder.Add<Eager>().With(std::string("b"));
        builder.Add<Quiet>().With(std::string("q"));
    });
    TickFrame();
    diary.Take();
    LogCapture log;
    level.Get<Busy>().Next = [] { throw InvalidDataError("Broken."); };
    game->Tick(TickPhase::Update);
    // The error ends the call of "a" alone; "b" still gets its tick.
    EXPECT_EQ(diary.Take(), "tick:a tick:b ");
    ASSERT_EQ(log.Entries().size(), 1u);
    EXPECT_EQ(log.Entries()[0].Text, "Broken.");
    // The entry points to the service that threw.
    EXPECT_EQ(log.Entries()[0].Context, level.Get<Busy>().InstanceId());
}

// What remains of a disposed scope

struct Commands : Living
{
    // Remembers the scope it was made for. Registered as scoped, it shows which scope really
    // answered.
    explicit Commands(Scope& scope) : Place(scope) {}

    Scope& Place;
};

struct Card : Living
{
    // Starts a task while the object is still being built. Service is declared before Showing, so
    // it is set when the task begins.
    Card(CompletionSource<>& news, Quiet& service) : Service(service), Showing(Show(news)) {}

    ~Card() override { Service.Story.Note("~card"); }

    Task<> Show(CompletionSource<>& news) { return Wait(news.GetTask()); }

    Task<> Wait(Task<> news)
    {
        co_await news;
        // Uses the card and its service after the wait, so both must still be in memory.
        Service.Story.Note("shown by " + Service.Name);
    }

    Quiet& Service;
    Task<> Showing;
};

struct Mission : Quiet
{
    Mission(Diary& diary, Commands& commands) : Quiet(diary, "mission"), Make(commands) {}

    ~Mission() override { Story.Note("~mission"); }

    Task<> Leave(Task<> answer)
    {
        co_await answer;
        // Asks a scope that may be disposed by now. It knows its own name still, but the question
        // for Commands goes on to its parent.
        Story.Note("left " + Make.Place.Name() + " for " + Make.Place.Get<Commands>().Place.Name());
        Story.Note(Make.Place.Find<Mission>() ? "mission" : "no mission");
    }

    Commands& Make;
};

TEST_F(ScopeStory, MemoryLastsAsLongAsTasks)
{
    Scope& menu = game->CreateChild([](Builder& builder) {
        builder.Name("Menu");
        builder.Add<Commands>(Lifetime::Scoped);
        builder.Add<Quiet>().With(std::string("q"));
    });
    // The Ender's function is written before the level exists, so it gets at the level through
    // this pointer, set after the build.
    Scope* place = nullptr;
    Scope& level = menu.CreateChild([&](Builder& builder) {
        builder.Name("Level");
        builder.Add<Ender>().With(
            std::function<void()>([&] { diary.Note("asks " + place->Get<Commands>().Place.Name()); }));
        builder.Add<Mission>();
    });
    place = &level;
    CompletionSource<> answer, news;
    Task<> leaving = level.Get<Mission>().Leave(answer.GetTask());
    // The result is dropped. The waiting task alone keeps the card alive.
    level.Create<Card>(news);
    diary.Take();

    level.Dispose();
    // While it is being disposed, Level no longer answers with services of its own: Menu does.
    EXPECT_EQ(diary.Take(), "-mission ending asks Menu ended ");
    // Mission's task still waits, so no "~mission" may appear here.
    game->ReleaseDisposed();
    answer.TrySetResult();
    EXPECT_EQ(diary.Take(), "left Level for Menu no mission ");
    // Mission's task is done, but the card made by the same scope still waits and holds back
    // Level's memory.
    game->ReleaseDisposed();
    EXPECT_EQ(diary.Take(), "");

    menu.Dispose();
    // The menu is disposed, yet "q" must stay readable, because the card needs its name once the
    // news arrives.
    game->ReleaseDisposed();
    news.TrySetResult();
    EXPECT_EQ(diary.Take(), "-q shown by q ~card ");
    game->ReleaseDisposed();
    EXPECT_EQ(diary.Take(), "~mission ");
}

struct Scout : Living
{
    Scout(CompletionSource<>& news, Diary& diary)
    {
        // The task is stored outside the Scout, since a member would vanish with the failed
        // constructor.
        diary.Waiting = Report(diary, news.GetTask());
        throw InvalidDataError("Lost.");
    }

    Task<> Report(Diary& diary, Task<> news)
    {
        co_await news;
        diary.Note("reported");
    }
};

TEST_F(ScopeStory, AFailedConstructorEndsTheTasksThatItBegan)
{
    const Clock clock;
    FrameLoop loop;
    CompletionSource<> news;
    // Passed by reference, so the task waits for the very source that the test completes later.
    Scope& level = game->CreateChild([&](Builder& builder) { builder.Add<Scout>().With(std::ref(news)); });
    // Three ways to make a Scout: as a registered service, through Create, and as a plain object
    // without a scope.
    const std::function<void()> attempts[] = {[&] { level.Get<Scout>(); }, [&] { level.Create<Scout>(news); },
                                              [&] { Scout(news, diary); }};
    for (const auto& attempt : attempts)
    {
        EXPECT_THROW(attempt(), InvalidDataError);
        // The task isn't ended during the throw itself but by work posted to the loop, which runs
        // in the next line.
        EXPECT_FALSE(diary.Waiting.IsDone());
        loop.RunPosted();
        EXPECT_TRUE(diary.Waiting.IsCancelled());
    }
    // News that comes too late must not wake a task whose object is gone.
    news.TrySetResult();
    EXPECT_EQ(diary.Take(), "");
}

// Objects made elsewhere

struct Wheel : Living, ITickable
{
    // Takes the place of a constructor for objects that the scope didn't make: the injector fills
    // its parameters from the scope.
    void Construct(Diary& diary, All<Quiet> others)
    {
        Story = &diary;
        diary.Note("wheel with " + std::to_string(others.Size()));
    }

    void Tick() override { Story->Note("roll"); }

    // Null until Construct has run; the test uses that to inject just once.
    Diary* Story = nullptr;
};

struct BigWheel : Wheel
{
    void Construct(Diary& diary, Scope& scope)
    {
        // Hides the base's Construct, so it has to call that itself and pass on what it needs.
        Wheel::Construct(diary, scope.GetAll<Quiet>());
        diary.Note("big");
    }
};

TEST_F(ScopeStory, ObjectsMadeElsewhereAreInjectedAndCalled)
{
    auto wheel = std::make_unique<BigWheel>();
    Scope& car = game->CreateChild([&](Builder& builder) {
        builder.Add<Quiet>().With(std::string("q"));
        // Serves both registrations below. The check of Story keeps the second from injecting the
        // same wheel again, and returning a reference leaves the wheel with the test.
        const auto find = [&wheel = *wheel](Scope& scope) -> BigWheel& {
            if (!wheel.Story) InjectorOf<BigWheel>()(scope, wheel);
            return wheel;
        };
        builder.Make<Wheel>(find);
        builder.Make<BigWheel>(find);
    });
    EXPECT_EQ(diary.Take(), "+q wheel with 1 big ");
    game->Tick(TickPhase::Update);
    // One "roll" despite two registrations: the same object is ticked once.
    EXPECT_EQ(diary.Take(), "roll ");
    // Quiet has no Construct, so there is no injector for it.
    EXPECT_EQ(InjectorOf<Quiet>(), nullptr);

    // The owner destroys the wheel while the scope lives on. The scope has to notice: it skips the
    // tick, Find gives null and Get throws.
    wheel.reset();
    game->Tick(TickPhase::Update);
    EXPECT_EQ(diary.Take(), "");
    EXPECT_EQ(car.Find<Wheel>(), nullptr);
    EXPECT_THROW(car.Get<Wheel>(), InvalidOperationError);
}

// One list owns the order

TEST_F(ScopeStory, AListOrdersTheRegistrations)
{
    // A name without a registration, like "Missing", does no harm. The reverse, a registration
    // without a name, is an error.
    constexpr std::array<std::string_view, 4> order = {"Late", "Missing", "Busy", "Quiet"};
    const auto install = [&](Builder& builder) {
        builder.Order(order);
        builder.Add<Quiet>().With(std::string("q"));
        builder.Add<Busy>().With(std::string("a"));
        builder.Add<Busy>().With(std::string("b"));
        builder.Add<Late>();
    };
    game->CreateChild(install);
    // The list decides between classes, the order of adding between the two of the same class. "q"
    // is absent because nobody takes it.
    EXPECT_EQ(diary.Take(), "+late +a +b init:late init:a init:b post:late post:a post:b ");

    try
    {
        game->CreateChild([&](Builder& builder) { install(builder), builder.Add<Commands>(); });
        FAIL();
    }
    catch (const InvalidOperationError& error)
    {
        EXPECT_EQ(error.Sentence(), "Commands is registered, but missing in the list that orders the services.");
    }
    // The build was refused before a single service was made.
    EXPECT_EQ(diary.Take(), "");
}

} // namespace
