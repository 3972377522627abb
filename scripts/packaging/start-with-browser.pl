#!/usr/bin/perl
# Runs a command, the application, and beside it the browser that will show its windows: start-with-browser.pl NOTE COMMAND...
#
# NOTE is where the application keeps how its browser is started. The application takes the browser over, or ends it when
# another one is due. Where anything is in the way here, it starts one itself.
use strict;

# As Linux numbers them. The module that knows them takes longer to load than all else here.
my ($AF_UNIX, $AF_INET, $SOCK_STREAM) = (1, 2, 1);
my ($note, @command) = @ARGV;
# What the application inherits. Perl closes what nobody holds.
my ($server, $line, $life);
start_browser();
exec { $command[0] } @command or die "$command[0]: $!\n";

sub start_browser {
    # Where there is no display, the application may make one.
    return if !$ENV{DISPLAY} && !$ENV{WAYLAND_DISPLAY};
    my ($owner, $template) = split /\n/, read_file($note), 2;
    # An application that runs has the browser's profile. Of several starts, one gets the note.
    return if !$template || read_file("/proc/$owner/stat") =~ /\) [^Z]/ || !unlink $note;

    # Both programs get what is opened from here on.
    $^F = 255;
    # The server of the pages, where the browser's first request waits for the application.
    socket($server, $AF_INET, $SOCK_STREAM, 0) or return;
    bind($server, pack('S n C4 x8', $AF_INET, 0, 127, 0, 0, 1)) or return;
    listen($server, 511) or return;
    my $port = unpack('x2 n', getsockname($server));
    chomp(my $opening = read_file('/proc/sys/kernel/random/uuid'));
    socketpair($line, my $browser_line, $AF_UNIX, $SOCK_STREAM, 0) or return;
    # Only the browser holds the other end of this, so it closes when the browser has ended.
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
