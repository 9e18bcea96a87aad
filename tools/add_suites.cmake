# For ctest, which reads it before each run: every test suite of a program is a test, in a process of its own, so that
# what its tests share is made once.
function(add_suites label program folder)
  if(NOT EXISTS ${program})
    return()
  endif()
  execute_process(COMMAND ${program} --gtest_list_tests OUTPUT_VARIABLE listing COMMAND_ERROR_IS_FATAL ANY)
  string(REGEX MATCHALL "\n[^ \n]+" suites "${listing}")  # each begins a line, after a first one that names none
  foreach(suite ${suites})
    string(REGEX REPLACE "[\n.]" "" suite ${suite})
    add_test(${suite} ${program} --gtest_brief=1 --gtest_filter=${suite}.*)
    set_tests_properties(${suite} PROPERTIES LABELS ${label} WORKING_DIRECTORY ${folder}
                         FAIL_REGULAR_EXPRESSION " 0 tests from ")  # under a wrong name, which else would pass
  endforeach()
endfunction()
