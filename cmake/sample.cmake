# Makes the sample installation anew when suitedb is newer: cmake -DPROGRAM=… -DFOLDER=… -P sample.cmake
if(EXISTS ${FOLDER}/master.db AND NOT ${PROGRAM} IS_NEWER_THAN ${FOLDER}/master.db)
  return()
endif()
file(REMOVE_RECURSE ${FOLDER})
execute_process(COMMAND ${PROGRAM} create ${FOLDER} --sample COMMAND_ERROR_IS_FATAL ANY)
