# Starts the application, with its browser beside it where that is possible: npm start [file]
note="${XDG_CONFIG_HOME:-$HOME/.config}/lumoko-scrivo/browser/next-start"
command -v perl > /dev/null && exec perl scripts/packaging/start-with-browser.pl "$note" node scripts/start.mjs "$@"
exec node scripts/start.mjs "$@"
