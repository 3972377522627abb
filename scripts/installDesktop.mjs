// Installs the programs that the windows need, if that is possible without a password: on Debian-based systems as root.
// On other Linux systems, lists what is missing before the build begins. On other systems, the application does this
// itself.
import { spawnSync } from "node:child_process";
import { accessSync, constants, existsSync } from "node:fs";
import { delimiter, join } from "node:path";

const browsers = ["chromium", "chromium-browser", "google-chrome-stable", "google-chrome", "microsoft-edge"];
/** Fonts that the application offers and that aren't in any npm package. */
const fonts = { "fonts-liberation": "/usr/share/fonts/truetype/liberation/LiberationMono-Regular.ttf" };
const programs = { xvfb: "Xvfb", openbox: "openbox", zenity: "zenity", xdotool: "xdotool", "libglib2.0-bin": "gio" };
// Programs that only tests need: a separate print server, and tools that read the application's files.
const isForTests = process.argv.includes("--for-tests");
if (isForTests) {
  Object.assign(programs, {
    cups: "lp",
    "poppler-utils": "pdftotext",
    "desktop-file-utils": "desktop-file-validate",
    unzip: "unzip",
    "x11-xkb-utils": "setxkbmap",
    xclip: "xclip",
    imagemagick: "import",
    // For installing packages in a sandbox.
    "dbus-daemon": "dbus-daemon",
    "dbus-bin": "dbus-send",
    pkexec: "pkexec",
    procps: "pkill",
    attr: "setfattr",
    acl: "setfacl",
  });
}

function installDesktop() {
  if (process.platform !== "linux") return;
  const lacksBrowser = !process.env.ZORVY_BROWSER && !browsers.some(isInstalled);
  if (process.getuid() !== 0 || !isInstalled("apt-get")) return askForPrograms(lacksBrowser);
  const missing = Object.keys(programs).filter((name) => !isInstalled(programs[name]));
  missing.push(...Object.keys(fonts).filter((name) => !existsSync(fonts[name])));
  if (lacksBrowser) missing.push("chromium");
  if (!missing.length) return;
  console.log(`Installing ${missing.join(", ")} …`);
  const run = (...words) =>
    spawnSync("apt-get", ["-qq", ...words], {
      stdio: ["ignore", "ignore", "inherit"],
      env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" },
    });
  run("update");
  run("install", "-y", "--no-install-recommends", ...missing);
}

/**
 * Lists the missing programs without which the application can't show windows or dialogs. Only tests can run without
 * them.
 */
function askForPrograms(lacksBrowser) {
  const { DISPLAY, WAYLAND_DISPLAY } = process.env;
  const lacksDisplay = !DISPLAY && !WAYLAND_DISPLAY && !isInstalled("Xvfb");
  const missing = [];
  if (lacksBrowser) missing.push(["chromium", "Chromium, Google Chrome or Microsoft Edge, which shows the windows"]);
  if (lacksDisplay) missing.push(["xvfb openbox", "Xvfb, since there is no display here"]);
  if (!["zenity", "kdialog"].some(isInstalled)) missing.push(["zenity", "zenity or kdialog, which shows the dialogs"]);
  if (!missing.length) return;
  console.error(["Please install:", ...missing.map(([, reason]) => reason)].join("\n  "));
  if (isInstalled("apt-get")) console.error(`\n    sudo apt install ${missing.map(([name]) => name).join(" ")}\n`);
  if (!isForTests) process.exit(1);
}

function isInstalled(command) {
  return (process.env.PATH ?? "").split(delimiter).some((folder) => {
    try {
      accessSync(join(folder, command), constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });
}

installDesktop();
