# Starts the application: npm start [file]. If Perl is available, the browser starts at the same time, which is faster.
note="${XDG_CONFIG_HOME:-$HOME/.config}/lumoko-scrivo/browser/next-start"
command -v perl > /dev/null && exec perl scripts/packaging/start-with-browser.pl "$note" node scripts/start.mjs "$@"
exec node scripts/start.mjs "$@"
