# cmake -DMAKEYEAR=… -DFOUNDED=… -DFIXED=… -DTO=… -P usersdemo.cmake: unless TO exists, makes it a company
# whose year ends today, whole or not at all. Should that fail, a copy of FIXED serves.
if(EXISTS "${TO}")
  return()
endif()
string(TIMESTAMP today %Y-%m-%d)
execute_process(COMMAND "${MAKEYEAR}" "${FOUNDED}" "${TO}" ${today} RESULT_VARIABLE failed)
if(failed)
  file(REMOVE_RECURSE "${TO}.new")
  file(COPY_FILE "${FIXED}" "${TO}.new")
  file(RENAME "${TO}.new" "${TO}")
endif()
