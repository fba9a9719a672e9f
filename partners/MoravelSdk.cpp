/*
 * Answers advert, analytics and consent calls on this machine, with Behaviour choosing the
 * outcomes. Start keeps the config and launches GetReady, which reads the documents and sets
 * isInitialized; until then HasAdvert refuses all placements. Full-screen adverts run through Play
 * and Watch, whose result reaches a closure that sets when the next advert may come and then calls
 * the game. Track methods only shape fields for Report, which drops them without consent and
 * otherwise writes to the ReportLog, flushed about a second later. Consent, premium and the rate
 * popup live in state, and a change there must be followed by Keep to outlast the program.
 */
#include "partners/MoravelSdk.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/debug/DebugPage.h"
#include "engine/debug/DebugPanel.h"
#include "engine/debug/SystemDialogs.h"
#include "engine/host/Application.h"
#include "partners/StoreOrder.h"
#include "partners/internal/StateFile.h"

#include <algorithm>
#include <fmt/format.h>

using namespace Engine;

namespace Partners
{

namespace
{

const Setting RemoteSetting("remote-folder", "FOLDER", "holds the publisher's documents: Game.json and so on");

constexpr double AdvertSeconds = 5;
constexpr double LoadingSeconds = 2;
// 1,048,576 bytes. A document of exactly this size is still read; one byte more gives a warning
// and an empty text.
constexpr std::uintmax_t DocumentLimit = 1 << 20;

/// One of the publisher's documents; empty when it isn't there or can't be used.
std::string ReadDocument(const std::filesystem::path& file)
{
    try
    {
        // With the error code a missing file is passed over quietly, while file_size below has
        // none and throws, which ends in the log and an empty document.
        std::error_code none;
        if (!is_regular_file(file, none)) return {};
        if (file_size(file) <= DocumentLimit) return ReadFile(file).value_or("");
        Log::Warning(fmt::format("{} is too large and isn't read.", file.string()));
    }
    catch (const std::exception&)
    {
        Log::Exception(std::current_exception());
    }
    return {};
}

// Fills the config by reflection: a member named Game is read from Game.json in the folder. The
// cast relies on each described member being a std::string, so one of another type can't be added
// without changing this loop.
MoravelGameConfig ReadGameConfig(const std::filesystem::path& folder)
{
    MoravelGameConfig config;
    if (folder.empty()) return config;
    for (const Member& member : TypeOf<MoravelGameConfig>().Members())
        *static_cast<std::string*>(member.Address(&config)) =
            ReadDocument(folder / (std::string(member.Name) + ".json"));
    return config;
}

LocalizedString Text(std::string entry)
{
    return LocalizedString("Partners", std::move(entry));
}

} // namespace

MoravelSdk& MoravelSdk::Current()
{
    return Application::Current().Shared<MoravelSdk>();
}

MoravelSdk::MoravelSdk()
    : state(ReadState<State>(PartnersFile("Moravel.json"))), reports(PartnersFile("analytics.jsonl")),
      page(std::make_unique<DebugPage>("Partners"))
{
    AddOptions();
}

// Defined here because the header only declares DebugPage, and the unique_ptr needs the whole type
// to destroy it. The page is the last member, so it goes first, before the fields its callbacks
// refer to.
MoravelSdk::~MoravelSdk() = default;

void MoravelSdk::AddOptions()
{
    page->Value("Publisher", "IsInitialized", [this] { return isInitialized; });
    // The page holds on to a reference, so kept must be a field that lives as long as this object.
    // A change made in the panel is written to the disk at once.
    const auto add = [this](std::string_view name, bool& kept) {
        page->Value(
            "Publisher", name, [&kept] { return kept; },
            [this, &kept](bool value) {
                kept = value;
                Keep();
            });
    };
    add("HasConsent", state.HasConsent);
    add("IsPremium", state.IsPremium);
    add("IsRatePopupShown", state.IsRatePopupShown);
    page->Action("Publisher", "ReportNonConfirmedPurchase", [this] {
        // Looked up at the press, not when the action is added: config is filled by Start and may
        // hold no callback.
        if (config.NonConfirmedPurchaseReceived) config.NonConfirmedPurchaseReceived();
    });

    page->Value(
        "Publisher", "Banner", [this] { return isBannerShown; },
        [this](bool value) { value ? ShowBanner() : HideBanner(); });
    page->Action("Publisher", "ShowInterstitial", [this] {
        const bool isShown = ShowInterstitial({}, [] { Log::Info("The test advert is closed."); });
        if (!isShown) Log::Info("There is no test advert now.");
    });
    page->Action("Publisher", "ShowRewarded", [this] {
        ShowRewarded({}, [](bool success) {
            Log::Info(success ? "The test advert has earned its reward." : "The test advert has earned nothing.");
        });
    });
    page->Fields("Publisher", Behaviour);
}

void MoravelSdk::Start(MoravelConfig given)
{
    // Only the first call counts, even one without an app key, as the flag is set before the key
    // is checked.
    if (std::exchange(isStarted, true)) return;
    config = std::move(given);
    if (config.AppKey.empty())
        return Log::Warning("The publisher's services don't start: the settings give no app key.");
    Forget(GetReady());
}

Task<> MoravelSdk::GetReady()
{
    const Token exit = Application::Current().ExitToken();
    co_await Delay(Behaviour.StartSeconds, exit, Time::Unscaled);
    while (!Behaviour.Starts)
        co_await NextFrame(exit);
    // The documents are read before isInitialized is set, so whoever sees the publisher ready also
    // sees them. The banner comes last because BannerHeight gives 0 until then.
    gameConfig = ReadGameConfig(Application::Current().Settings().Text(RemoteSetting));
    isInitialized = true;
    if (!config.DisableAutoBanner) ShowBanner();
}

// ---- Adverts

bool MoravelSdk::HasAdvert(std::string_view placement) const
{
    // As isPlaying is shared by both kinds, neither an interstitial nor a rewarded advert is
    // available while the other is on the screen.
    return isInitialized && !isPlaying && Behaviour.HasAdverts &&
           !std::ranges::count(Behaviour.PlacementsWithoutAdverts, placement);
}

// Callers run this first, so that a call told to fail throws before it has changed anything.
void MoravelSdk::CheckCall() const
{
    if (Behaviour.Adverts == AdvertAnswer::Throw) throw Error("The publisher was told to fail.");
}

bool MoravelSdk::IsInterstitialAvailable(std::string_view placement, int) const
{
    return HasAdvert(placement) && !state.IsPremium && Clock::Current().UnscaledNow() >= nextInterstitial;
}

bool MoravelSdk::ShowInterstitial(std::string_view placement, std::function<void()> closed)
{
    CheckCall();
    if (!IsInterstitialAvailable(placement)) return false;
    Forget(Play("AdvertText", [this, closed = std::move(closed)](bool) {
        // The pause counts from the close, however the advert ended: closed at 100 s with the
        // default of 180, the next may come at 280 s. It is set before the game's callback, which
        // may already ask for another advert.
        PauseInterstitials();
        if (closed) closed();
    }));
    return true;
}

bool MoravelSdk::IsRewardedAvailable(std::string_view placement) const
{
    return HasAdvert(placement) && Clock::Current().UnscaledNow() >= nextReward;
}

// Premium doesn't matter here, unlike for interstitials. An advert that was played blocks the next
// rewarded one for LoadingSeconds after its close, and only a watched one also holds back
// interstitials. When none is available, the refusal is posted, so the caller isn't called back
// from within its own call.
void MoravelSdk::ShowRewarded(std::string_view placement, std::function<void(bool)> closed)
{
    CheckCall();
    if (IsRewardedAvailable(placement))
        Forget(Play("RewardedAdvertText", [this, closed = std::move(closed)](bool isWatched) {
            nextReward = Clock::Current().UnscaledNow() + LoadingSeconds;
            if (isWatched) PauseInterstitials();
            if (closed) closed(isWatched);
        }));
    else if (closed)
        Post([closed = std::move(closed)] { closed(false); });
}

void MoravelSdk::PauseInterstitials()
{
    nextInterstitial = Clock::Current().UnscaledNow() + Behaviour.InterstitialPause;
}

Task<> MoravelSdk::Play(std::string text, std::function<void(bool)> closed)
{
    // Whoever waits for the call may notice when it is dropped, so it is held to the end.
    if (Behaviour.Adverts == AdvertAnswer::NeverEnd)
        co_await WaitUntil([] { return false; }, Application::Current().ExitToken());
    // Set only after the endless wait above, so an advert that never ends doesn't make HasAdvert
    // refuse later ones.
    isPlaying = true;
    // There is no value when the wait was cancelled at exit; then the game isn't called back. The
    // flag is cleared before the callback, or an advert asked for in there would be refused.
    const std::optional<bool> isWatched = co_await UnlessCancelled(Watch(std::move(text)));
    isPlaying = false;
    if (isWatched) closed(*isWatched);
}

/// Whether the advert was seen to its end.
Task<bool> MoravelSdk::Watch(std::string text)
{
    const Token exit = Application::Current().ExitToken();
    bool isWatched = Behaviour.Adverts == AdvertAnswer::Watch;
    if (Behaviour.Adverts == AdvertAnswer::Ask)
    {
        const std::string pressed = co_await SystemDialogs::Current().Show({.Title = Text("Advert"),
                                                                            .Text = Text(std::move(text)),
                                                                            .Buttons = {Text("Close")},
                                                                            .IsFullScreen = true,
                                                                            .Seconds = AdvertSeconds},
                                                                           exit);
        // An empty answer means that no button was pressed before the time ran out, so the reward
        // is earned; Close gives a text and forfeits it.
        isWatched = pressed.empty();
    }
    // Watch and Skip show no dialog and so have nothing else to wait for. Without this frame the
    // callback could run before the call that asked for the advert has returned.
    co_await NextFrame(exit);
    co_return isWatched;
}

void MoravelSdk::ShowBanner()
{
    CheckCall();
    isBannerShown = true;
    // The height is passed as a function, so premium, readiness or a new Behaviour.BannerHeight
    // count without showing the banner again.
    SystemDialogs::Current().ShowBanner(Text("Advert"), [this] { return BannerHeight(); });
}

void MoravelSdk::HideBanner()
{
    CheckCall();
    isBannerShown = false;
    SystemDialogs::Current().HideBanner();
}

float MoravelSdk::BannerHeight() const
{
    return isBannerShown && isInitialized && !state.IsPremium ? Behaviour.BannerHeight : 0;
}

void MoravelSdk::EnablePremium()
{
    CheckCall();
    state.IsPremium = true;
    HideBanner();
    Keep();
}

// ---- Analytics

void MoravelSdk::Report(std::string_view name,
                        std::initializer_list<std::pair<std::string_view, ReportLog::Value>> values)
{
    if (!state.HasConsent) return;
    // Only the first waiting report starts a timer, and later ones join it: reports at 0, 0.3 and
    // 0.9 s go out in one flush at about 1 s. The check has to come before Write, after which
    // something is always waiting.
    if (!reports.HasWaiting()) Forget(WriteSoon());
    reports.Write(name, values);
}

Task<> MoravelSdk::WriteSoon()
{
    // Exit cuts the wait short but not the task, so the flush still happens.
    co_await UnlessCancelled(Delay(1, Application::Current().ExitToken(), Time::Real));
    reports.Flush();
}

void MoravelSdk::TrackApplicationLoaded()
{
    Report("ApplicationLoaded", {});
}

void MoravelSdk::TrackRewardedOffer(std::string_view placement, std::string_view extra, EventLimit limit)
{
    // The limit is only recorded as text; it doesn't hold back any report here.
    Report("RewardedOffer", {{"Placement", placement}, {"Extra", extra}, {"Limit", EnumName(limit)}});
}

void MoravelSdk::TrackTutorialStep(std::string_view tutorial, std::string_view step)
{
    Report("TutorialStep", {{"Tutorial", tutorial}, {"Step", step}});
}

void MoravelSdk::TrackTutorialCompleted()
{
    Report("TutorialCompleted", {});
}

void MoravelSdk::TrackSoftIncome(std::int64_t amount, std::int64_t total, std::string_view place)
{
    Report("SoftIncome", {{"Amount", amount}, {"Total", total}, {"Place", place}});
}

void MoravelSdk::TrackSoftOutcome(std::int64_t amount, std::int64_t total, std::string_view place)
{
    Report("SoftOutcome", {{"Amount", amount}, {"Total", total}, {"Place", place}});
}

void MoravelSdk::TrackHardIncome(std::int64_t amount, std::int64_t total, std::string_view place)
{
    Report("HardIncome", {{"Amount", amount}, {"Total", total}, {"Place", place}});
}

void MoravelSdk::TrackHardOutcome(std::int64_t amount, std::int64_t total, std::string_view place)
{
    Report("HardOutcome", {{"Amount", amount}, {"Total", total}, {"Place", place}});
}

void MoravelSdk::TrackEvent(std::string_view name, std::string_view data)
{
    Report("Event", {{"Event", name}, {"Data", data}});
}

void MoravelSdk::TrackEvent(std::string_view name, std::int64_t amount, std::int64_t total, std::string_view place)
{
    Report("Event", {{"Event", name}, {"Amount", amount}, {"Total", total}, {"Place", place}});
}

// The ints are stored as std::int64_t: turning an int into a double counts as narrowing, so the
// variant doesn't consider that alternative.
void MoravelSdk::TrackTagEvent(std::string_view name, std::string_view tag, int param1, int param2,
                               std::string_view extra1, std::string_view extra2)
{
    Report("TagEvent", {{"Event", name},
                        {"Tag", tag},
                        {"Param1", param1},
                        {"Param2", param2},
                        {"Extra1", extra1},
                        {"Extra2", extra2}});
}

// In all three level reports the name stands under Level and the number under LevelNumber.
void MoravelSdk::TrackLevelStarted(std::string_view name, int level, int score, std::string_view meta, int number,
                                   std::string_view text, std::string_view context)
{
    Report("LevelStarted", {{"Level", name},
                            {"LevelNumber", level},
                            {"Score", score},
                            {"Meta", meta},
                            {"Number", number},
                            {"Text", text},
                            {"Context", context}});
}

void MoravelSdk::TrackLevelCompleted(std::string_view name, int level, int score, std::string_view data, int seconds,
                                     std::string_view meta, std::string_view context)
{
    Report("LevelCompleted", {{"Level", name},
                              {"LevelNumber", level},
                              {"Score", score},
                              {"Data", data},
                              {"Seconds", seconds},
                              {"Meta", meta},
                              {"Context", context}});
}

void MoravelSdk::TrackLevelFailed(std::string_view name, int level, int score, std::string_view reason, int seconds,
                                  std::string_view data, std::string_view context)
{
    Report("LevelFailed", {{"Level", name},
                           {"LevelNumber", level},
                           {"Score", score},
                           {"Reason", reason},
                           {"Seconds", seconds},
                           {"Data", data},
                           {"Context", context}});
}

void MoravelSdk::TrackExtraLevelStarted(std::string_view tag, int number, std::string_view meta, std::string_view text,
                                        std::string_view context)
{
    Report("ExtraLevelStarted",
           {{"Tag", tag}, {"Number", number}, {"Meta", meta}, {"Text", text}, {"Context", context}});
}

void MoravelSdk::TrackExtraLevelCompleted(std::string_view tag, int score, int number, std::string_view data,
                                          std::string_view meta, std::string_view context)
{
    Report("ExtraLevelCompleted",
           {{"Tag", tag}, {"Score", score}, {"Number", number}, {"Data", data}, {"Meta", meta}, {"Context", context}});
}

void MoravelSdk::TrackExtraLevelFailed(std::string_view tag, int score, int number, std::string_view reason,
                                       std::string_view data, std::string_view context)
{
    Report(
        "ExtraLevelFailed",
        {{"Tag", tag}, {"Score", score}, {"Number", number}, {"Reason", reason}, {"Data", data}, {"Context", context}});
}

void MoravelSdk::TrackClick(std::string_view screen, std::string_view element, int number, std::string_view context)
{
    Report("Click", {{"Screen", screen}, {"Element", element}, {"Number", number}, {"Context", context}});
}

void MoravelSdk::TrackScreen(std::string_view screen, int number, std::string_view context)
{
    Report("Screen", {{"Screen", screen}, {"Number", number}, {"Context", context}});
}

void MoravelSdk::TrackOrder(const StoreProduct& product, std::string_view placement, std::string_view receipt,
                            std::string_view transactionId)
{
    // The product is reported by the store's id, not the game's own. A receipt that is a JSON
    // object, such as StoreService gives, is nested as one.
    Report("Order", {{"Product", product.Definition.StoreId},
                     {"Price", product.Price},
                     {"Currency", product.CurrencyCode},
                     {"Placement", placement},
                     {"Receipt", receipt},
                     {"Transaction", transactionId}});
}

// ---- Around the game

bool MoravelSdk::ShowRatePopup()
{
    if (state.IsRatePopupShown) return true;
    // Saved before the dialog is answered, so leaving the game while it is open doesn't bring it
    // back at the next start.
    state.IsRatePopupShown = true;
    Keep();
    Forget(SystemDialogs::Current().Show(
        {.Title = Text("Rate"), .Text = Text("RateText"), .Buttons = {Text("Later"), Text("RateNow")}},
        Application::Current().ExitToken()));
    return false;
}

void MoravelSdk::SetConsent(bool value)
{
    state.HasConsent = value;
    Keep();
}

void MoravelSdk::RevokeConsent()
{
    // Refused before the question is asked, so nothing is reported while it is open.
    SetConsent(false);
    Forget(AskForConsent());
}

Task<> MoravelSdk::AskForConsent()
{
    const std::string answer = co_await SystemDialogs::Current().Show(
        {.Title = Text("Consent"), .Text = Text("ConsentText"), .Buttons = {Text("Refuse"), Text("Allow")}},
        Application::Current().ExitToken());
    // Anything but Allow refuses, an empty answer included.
    SetConsent(answer == "Allow");
}

void MoravelSdk::OpenPrivacyPolicy()
{
    Application::Current().Device().OpenLink(Behaviour.PrivacyPolicyLink);
}

void MoravelSdk::OpenSupport(std::string_view)
{
    Application::Current().Device().OpenLink(Behaviour.SupportLink);
}

void MoravelSdk::ShowDebugMenu()
{
    DebugPanel::Current().Show(page->Name());
}

void MoravelSdk::Keep()
{
    // Unlike in StoreService::Write, the value in memory has changed before the file is written,
    // so it stays in force for this run even when writing fails.
    LogErrors([this] { WriteState(PartnersFile("Moravel.json"), state); });
}

} // namespace Partners
