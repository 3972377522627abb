import { mkdir, readFile } from "node:fs/promises";
import { dirname, extname } from "node:path";
import { pathToFileURL } from "node:url";
import { documentTypes } from "@zorvy/constants";
import { atomicWrite, ignoreMissing } from "@zorvy/files";
import { escapeXml, unwrap } from "@zorvy/utils";
import { commandText } from "./desktopEntry.ts";

const EMPTY = `<?xml version="1.0" encoding="UTF-8"?>
<xbel version="1.0"
      xmlns:bookmark="http://www.freedesktop.org/standards/desktop-bookmarks"
      xmlns:mime="http://www.freedesktop.org/standards/shared-mime-info"
>
</xbel>
`;

const BOOKMARK = /\s*<bookmark href="([^"]*)"[\s\S]*?<\/bookmark>/g;
const PROGRAM = /\s*<bookmark:application [^>]*>/g;

/** The list of recent documents that the programs of a Linux desktop share. */
export class RecentDocuments {
  readonly #listPath: string;
  readonly #application: string;
  readonly #command: readonly string[];
  /** Changes run one after another, because each reads the result of the previous one. */
  #lastChange: Promise<void> = Promise.resolve();

  /** `command` starts the application. The path of a document is appended to it. */
  constructor(listPath: string, application: string, command: readonly string[]) {
    this.#listPath = listPath;
    this.#application = application;
    this.#command = command;
  }

  /** Adds a document at the end of the list, where the latest ones are. */
  add(path: string): Promise<void> {
    const address = escapeXml(pathToFileURL(path).href);
    const now = new Date().toISOString();
    const name = escapeXml(this.#application);
    // The list stores the whole command as one quoted shell argument.
    const exec = escapeXml(`'${commandText(this.#command).replaceAll("'", "'\\''")} %f'`);
    return this.#change((list) => {
      let otherPrograms = "";
      const others = list.replace(BOOKMARK, (text, href) => {
        if (href !== address) return text;
        otherPrograms = (text.match(PROGRAM) ?? []).filter((program) => !program.includes(` name="${name}"`)).join("");
        return "";
      });
      const bookmark = `
  <bookmark href="${address}" added="${now}" modified="${now}" visited="${now}">
    <info>
      <metadata owner="http://freedesktop.org">
        <mime:mime-type type="${documentTypes[extname(path).slice(1).toLowerCase()] ?? "application/octet-stream"}"/>
        <bookmark:applications>${otherPrograms}
          <bookmark:application name="${name}" exec="${exec}" modified="${now}" count="1"/>
        </bookmark:applications>
      </metadata>
    </info>
  </bookmark>`;
      return others.replace(/\s*<\/xbel>\s*$/, () => `${bookmark}\n</xbel>\n`);
    });
  }

  /** Removes the documents that no other program has opened. */
  clear(): Promise<void> {
    const own = ` name="${escapeXml(this.#application)}"`;
    return this.#change((list) =>
      list.replace(BOOKMARK, (text) => {
        const programs = text.match(PROGRAM) ?? [];
        return programs.length && programs.every((program) => program.includes(own)) ? "" : text;
      }),
    );
  }

  #change(edit: (list: string) => string): Promise<void> {
    const change = this.#lastChange.then(async () => {
      // If the list is only temporarily unreadable, it must not be replaced, as it contains the documents of all
      // programs.
      const list = (await readFile(this.#listPath, "utf8").catch(ignoreMissing)) ?? EMPTY;
      const changed = edit(list);
      if (changed === list) return;
      await mkdir(dirname(this.#listPath), { recursive: true });
      unwrap(
        await atomicWrite(this.#listPath, Buffer.from(changed), { mode: 0o600, ignoresAttributes: true }),
        (error) => error,
      );
    });
    this.#lastChange = change.catch(() => {});
    return change;
  }
}
