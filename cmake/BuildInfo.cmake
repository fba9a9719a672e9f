# Run at each build: writes the text resource that tells which build this is. A released build keeps quiet about the
# machine that made it.
execute_process(COMMAND git rev-list --count HEAD WORKING_DIRECTORY ${SOURCE} OUTPUT_VARIABLE number
                OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
execute_process(COMMAND git log -1 --format=%cI WORKING_DIRECTORY ${SOURCE} OUTPUT_VARIABLE date
                OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
set(address "")
set(machine "")
if(NOT RELEASED)
    cmake_host_system_information(RESULT address QUERY FQDN)
    cmake_host_system_information(RESULT machine QUERY OS_NAME OS_RELEASE OS_PLATFORM)
    string(REPLACE ";" " " machine "${machine}")
endif()
file(CONFIGURE OUTPUT ${TARGET} CONTENT [[{
    "BuildNumber": "@number@",
    "Date": "@date@",
    "IP": "@address@",
    "MachineInfo": "@machine@"
}
]])
