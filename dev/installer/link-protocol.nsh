; Web pages and Discord open "kavoron://" links with the program, also before it has been started for the first time.
!macro customInstall
  WriteRegStr SHELL_CONTEXT "Software\Classes\kavoron" "" "URL:Kavoron"
  WriteRegStr SHELL_CONTEXT "Software\Classes\kavoron" "URL Protocol" ""
  WriteRegStr SHELL_CONTEXT "Software\Classes\kavoron\DefaultIcon" "" "$appExe,0"
  WriteRegStr SHELL_CONTEXT "Software\Classes\kavoron\shell\open\command" "" '"$appExe" "%1"'
!macroend

!macro customUnInstall
  ${ifNot} ${isUpdated}
    DeleteRegKey SHELL_CONTEXT "Software\Classes\kavoron"
  ${endIf}
!macroend
