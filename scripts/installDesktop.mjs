// Installs what the windows need, where that can be done without asking: on Debian and its like, as root. Elsewhere the
// application says itself what is missing.
import { spawnSync } from "node:child_process";
import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";

const browsers = ["chromium", "google-chrome-stable", "google-chrome", "microsoft-edge"];
const programs = { xvfb: "Xvfb", openbox: "openbox", zenity: "zenity", xdotool: "xdotool", "libglib2.0-bin": "gio" };
// What only tests need: a print server of their own, and programs that read what the application has written.
if (process.argv.includes("--for-tests")) {
  Object.assign(programs, {
    cups: "lp",
    "poppler-utils": "pdftotext",
    "desktop-file-utils": "desktop-file-validate",
    unzip: "unzip",
    "x11-xkb-utils": "setxkbmap",
    xclip: "xclip",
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
  if (process.getuid() !== 0 || !isInstalled("apt-get")) {
    if (!["zenity", "kdialog"].some(isInstalled))
      console.warn("Please install zenity or kdialog: they show the dialogs.");
    return;
  }
  const missing = Object.keys(programs).filter((name) => !isInstalled(programs[name]));
  if (!process.env.ZORVY_BROWSER && !browsers.some(isInstalled)) missing.push("chromium");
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
