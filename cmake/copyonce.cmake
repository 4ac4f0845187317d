# cmake -DFROM=… -DTO=… -P copyonce.cmake: copies a file, whole or not at all, unless TO exists.
if(NOT EXISTS "${TO}")
  file(COPY_FILE "${FROM}" "${TO}.new")
  file(RENAME "${TO}.new" "${TO}")
endif()
