#!/usr/bin/perl
# Starts the application and, at the same time, the browser that shows its windows: start-with-browser.pl NOTE COMMAND...
#
# COMMAND starts the application. NOTE is the file in which the application saves the command line of its browser. The
# application uses the browser started here, or ends it if it needs a different one. If this script can't start a browser,
# the application starts one itself.
use strict;

# The values on Linux. Loading the Socket module for them would take longer than the rest of this script.
my ($AF_UNIX, $AF_INET, $SOCK_STREAM) = (1, 2, 1);
my ($note, @command) = @ARGV;
# The application inherits these. They are global because Perl closes a file when no variable refers to it.
my ($server, $line, $life);
start_browser();
exec { $command[0] } @command or die "$command[0]: $!\n";

sub start_browser {
    # Without a display, the application may start a virtual one.
    return if !$ENV{DISPLAY} && !$ENV{WAYLAND_DISPLAY};
    my ($owner, $template) = split /\n/, read_file($note), 2;
    # If the application is already running, it uses the browser's profile. Deleting the note ensures that only one of
    # several simultaneous starts uses it.
    return if !$template || read_file("/proc/$owner/stat") =~ /\) [^Z]/ || !unlink $note;

    # Both programs inherit the files opened from here on.
    $^F = 255;
    # The socket of the page server. The browser's first request waits there until the application answers it.
    socket($server, $AF_INET, $SOCK_STREAM, 0) or return;
    bind($server, pack('S n C4 x8', $AF_INET, 0, 127, 0, 0, 1)) or return;
    listen($server, 511) or return;
    my $port = unpack('x2 n', getsockname($server));
    chomp(my $opening = read_file('/proc/sys/kernel/random/uuid'));
    socketpair($line, my $browser_line, $AF_UNIX, $SOCK_STREAM, 0) or return;
    # Only the browser has the other end of this pipe, so the pipe closes when the browser ends.
    pipe($life, my $browser_life) or return;

    my $browser = fork // return;
    if (!$browser) {
        close $_ for $server, $line, $life;
        my @words = split /\n/, $template;
        s/\{port\}/$port/, s/\{opening\}/$opening/ for @words;
        while ($words[0] =~ /^(\w+)=(.*)/) {
            $ENV{$1} = $2;
            shift @words;
        }
        my $number = fileno $browser_line;
        exec '/bin/sh', '-c', "exec setsid \"\$@\" < /dev/null > /dev/null 2>&1 3<&$number 4>&$number", 'sh', @words;
        exit 1;
    }
    close $_ for $browser_line, $browser_life;
    my @facts = ($browser, $opening, fileno $server, fileno $line, fileno $life);
    $ENV{ZORVY_EARLY_BROWSER} = join "\n", "@facts", $template;
}

sub read_file {
    open(my $file, '<', $_[0]) or return '';
    local $/;
    return scalar <$file>;
}
