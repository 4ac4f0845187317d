# cmake -DMAKEYEAR=… -DFOUNDED=… -DTO=… -P usersdemo.cmake: unless TO exists, creates this demo
# company, complete or not at all. Its year ends today or, if that fails, on a fixed date.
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
# No later build replaces the file, so it must be safe on the disk before it gets its name.
execute_process(COMMAND sync "${made}" COMMAND_ERROR_IS_FATAL ANY)
file(RENAME "${made}" "${TO}")
