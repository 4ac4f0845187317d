# cmake -DMAKEYEAR=… -DFOUNDED=… -DTO=… -P usersdemo.cmake: unless TO exists, makes it a company
# whose year ends today, whole or not at all. Should that fail, one with fixed dates serves.
if(EXISTS "${TO}")
  return()
endif()
string(TIMESTAMP today %Y-%m-%d)
set(made "${TO}.made")
execute_process(COMMAND "${MAKEYEAR}" "${FOUNDED}" "${made}" ${today} RESULT_VARIABLE failed)
if(failed)
  file(REMOVE_RECURSE "${made}.new")
  execute_process(COMMAND "${MAKEYEAR}" "${FOUNDED}" "${made}" COMMAND_ERROR_IS_FATAL ANY)
endif()
# No build replaces it, so it is on the disk before it has its name.
execute_process(COMMAND sync "${made}" COMMAND_ERROR_IS_FATAL ANY)
file(RENAME "${made}" "${TO}")
