/**
 * Signs a package and publishes it in the folder of an update server: npm run release -- KEYS FOLDER PACKAGE [CHANNEL]
 *
 * KEYS is the folder with the private keys. If it is the only argument, missing keys are created, and the settings that
 * a build needs are printed.
 */
import { execFileSync } from "node:child_process";
import { loadSigningKeys, publishRelease, trustRootOf } from "@zorvy/updater/publishing";
import { isCanonicalVersion } from "@zorvy/utils";

const CHANNELS = { stable: "public", beta: "public", nightly: "testing" };

const [keysFolder, feed, installer, channel = "stable"] = process.argv.slice(2);
if (!keysFolder || (feed && !installer)) fail("Please name the folder of the keys, the feed's folder and a package.");
if (!isChannel(channel)) fail(`There is no channel "${channel}".`);
const keys = loadSigningKeys(keysFolder);
if (feed && installer) {
  const [product, version] = ["Package", "Version"].map((field) => fieldOf(installer, field)) as [string, string];
  if (!isCanonicalVersion(version)) fail(`"${version}" is no version of three numbers.`);
  const target = { platform: "debian", arch: "x64" } as const;
  await publishRelease({ feed, keys, product, edition: CHANNELS[channel], version, target, channel, installer });
  console.log(`${product} ${version} is offered on the channel "${channel}".`);
} else {
  console.log(JSON.stringify({ root: trustRootOf(keys) }, null, 2));
}

function fieldOf(path: string, field: string): string {
  return execFileSync("dpkg-deb", ["--field", path, field], { encoding: "utf8" }).trim();
}

function isChannel(name: string): name is keyof typeof CHANNELS {
  return Object.hasOwn(CHANNELS, name);
}

function fail(message: string): never {
  console.error(message);
  process.exit(1);
}
