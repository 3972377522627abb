import { existsSync, readdirSync, readFileSync } from "node:fs";
import { join, resolve } from "node:path";

/**
 * Licence texts that packages lack: the standard texts by the names of licences, and by the name of a package the texts
 * for third-party code inside it.
 */
const MISSING_TEXTS = join(import.meta.dirname, "licenceTexts");
const LICENCE_FILE = /^(licen[cs]e|copying|notice|ofl)/i;
const PACKAGE_FOLDER = /^.*\/node_modules\/(@[^/]+\/)?[^/]+/;
const RULE = "=".repeat(100);

/** Collects the licences of the installed packages whose code, fonts or data are in a bundle that uses `plugin`. */
export function licences() {
  const folders = new Set();
  const plugin = () => {
    let root = "";
    return {
      name: "zorvy:licences",
      configResolved: (config) => void (root = config.root),
      generateBundle(_, bundle) {
        for (const path of Object.values(bundle).flatMap((file) => file.moduleIds ?? file.originalFileNames)) {
          const folder = resolve(root, path.replace("\0", "")).replaceAll("\\", "/").match(PACKAGE_FOLDER)?.[0];
          if (folder) folders.add(folder);
        }
      },
    };
  };
  return {
    plugin,
    text: () => [...new Set([...folders].map(noticeOf))].sort().join("\n\n"),
  };
}

/** Returns the licence text of a package. Throws if there is none, because the package must not be shipped. */
function noticeOf(folder) {
  const { name, version, license, author = "" } = JSON.parse(readFileSync(join(folder, "package.json"), "utf8"));
  const read = (...path) => readFileSync(join(...path), "utf8").trim();
  const kept = (title) =>
    existsSync(join(MISSING_TEXTS, `${title}.txt`)) ? [read(MISSING_TEXTS, `${title}.txt`)] : [];
  const texts = readdirSync(folder).flatMap((file) => (LICENCE_FILE.test(file) ? read(folder, file) : []));
  if (!texts.length) {
    if (!kept(license).length) throw new Error(`${name} comes without the text of its licence, ${license}`);
    texts.push(`Copyright (c) ${author.name ?? (author || `the authors of ${name}`)}`, ...kept(license));
  }
  return [`${RULE}\n${name} ${version}, ${license}\n${RULE}`, ...texts, ...kept(name)].join("\n\n");
}
