# Runs while the program is installed, when the prefix is known: the entry names the program's path.
set(share "$ENV{DESTDIR}${CMAKE_INSTALL_PREFIX}/share")
configure_file(${CMAKE_CURRENT_LIST_DIR}/zvd.desktop.in "${share}/applications/zvd.desktop" @ONLY)
list(APPEND CMAKE_INSTALL_MANIFEST_FILES "${CMAKE_INSTALL_PREFIX}/share/applications/zvd.desktop")

# A package leaves the desktop's indexes to the system that it is unpacked on.
if("$ENV{DESTDIR}" STREQUAL "")
    execute_process(COMMAND update-mime-database "${share}/mime" OUTPUT_QUIET ERROR_QUIET)
    execute_process(COMMAND update-desktop-database "${share}/applications" OUTPUT_QUIET ERROR_QUIET)
endif()
