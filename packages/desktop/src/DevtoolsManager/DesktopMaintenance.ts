import { readdirSync, rmSync } from "node:fs";
import { lstat, readdir } from "node:fs/promises";
import { basename, join, relative } from "node:path";
import { pathToFileURL } from "node:url";
import type { Answer } from "@zorvy/desktop-ipc";
import type { DesktopStatus } from "@zorvy/desktop-ipc/devtools";
import { app, system, type Window } from "@zorvy/desktop-shell";
import { FileSystem } from "@zorvy/files";
import { type DialogEntry, err, ok } from "@zorvy/utils";
import { authRuntime } from "../AuthManager/AuthRuntime.ts";
import { appSession } from "../appSession.ts";
import type { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import type { Updater, UpdaterDescription } from "../UpdateManager/Updater.ts";
import { ZorvyDialog } from "../ZorvyDialog.ts";

const MAX_FILES = 200;
/** Recovery copies may hold the only version of a document. */
const KEPT = "AutoRecover";

const folders = {
  settings: () => app.path("userData"),
  logs: () => app.path("logs"),
  "installation-logs": () => join(app.path("userData"), "updater", "operations"),
  updater: () => join(app.path("userData"), "updater"),
};

const buttons: DialogEntry["buttons"] = [
  { role: "CANCEL", text: "Отмена" },
  { role: "DESTRUCTIVE", text: "Удалить и выйти" },
];
const WORK_IS_LOST = "Приложение закроется без сохранения открытых документов.";
const questions = {
  "reset-updater": {
    severity: "WARNING",
    title: "Очистить автообновление?",
    description: `Загруженные обновления и их состояние удалятся. ${WORK_IS_LOST}`,
    buttons,
  },
  "reset-desktop": {
    severity: "WARNING",
    title: "Сбросить десктоп?",
    description: `Удалятся настройки, аккаунты и кэши. Резервные копии документов останутся. ${WORK_IS_LOST}`,
    buttons,
  },
} as const satisfies Record<string, DialogEntry>;

const noUpdates: UpdaterDescription = {
  status: "idle",
  availableVersion: null,
  error: null,
  stopped: false,
  versions: {},
};

/** Lets developers manage the application's own files on this machine. */
export class DesktopMaintenance {
  readonly #settings: SettingsManager;
  readonly #updater: Updater;

  constructor(settings: SettingsManager, updater: Updater) {
    this.#settings = settings;
    this.#updater = updater;
  }

  async status(): Promise<DesktopStatus> {
    const dismissed = await this.#settings.auth.getIntroDismissed();
    const found = await listFiles(folders.updater());
    const { versions, ...updater } = (await this.#updater.describe?.()) ?? noUpdates;
    const files = found.slice(0, MAX_FILES).map((file) => ({ ...file, version: versions[basename(file.path)] }));
    return {
      currentVersion: app.version,
      updater: { ...updater, enabled: !!this.#updater.describe, files, truncated: found.length > MAX_FILES },
      introDismissed: dismissed.ok ? dismissed.payload : null,
    };
  }

  /** Opens a folder in the file manager, and returns its path. */
  async openFolder(kind: keyof typeof folders): Promise<Answer<string>> {
    const path = folders[kind]();
    if (!(await FileSystem.getStat(path)).ok) return err(`Папки ещё нет: ${path}`);
    await system.openExternal(pathToFileURL(path).href);
    return ok(path);
  }

  /** Makes the start window show the introduction again, as if no user had signed in here. */
  async resetIntro(): Promise<Answer<"done">> {
    const reset = await this.#settings.auth.dismissIntro(false);
    if (!reset.ok) return err(reset.error.message);
    authRuntime.wasIntroductionLeft = false;
    return ok("done");
  }

  /** Asks for confirmation, then quits the application and deletes its files after the last write. */
  async reset(what: keyof typeof questions, window: Window): Promise<"cancelled" | "quitting"> {
    if ((await new ZorvyDialog(window).show(questions[what])) !== "DESTRUCTIVE") return "cancelled";
    await this.#settings.stopWrites();
    const folder = app.path("userData");
    // The browser has ended by then. Its profile is in the same folder.
    process.on("exit", () => {
      const names = what === "reset-updater" ? ["updater"] : readdirSync(folder).filter((name) => name !== KEPT);
      // `rmSync` removes a link, but not its target.
      for (const name of names) rmSync(join(folder, name), { recursive: true, force: true, maxRetries: 3 });
    });
    // Lets the renderer receive the response first.
    setTimeout(() => {
      appSession.quit = { intent: "normal", phase: "ready-to-quit" };
      app.quit();
    });
    return "quitting";
  }
}

/** Returns one file more than is shown, which means that there are more. */
async function listFiles(folder: string): Promise<{ path: string; bytes: number }[]> {
  const files: { path: string; bytes: number }[] = [];
  const visit = async (place: string): Promise<void> => {
    for (const entry of await readdir(place, { withFileTypes: true }).catch(() => [])) {
      const path = join(place, entry.name);
      if (entry.isDirectory()) await visit(path);
      else {
        const status = await lstat(path).catch(() => undefined);
        if (status) files.push({ path: relative(folder, path), bytes: status.size });
      }
      if (files.length > MAX_FILES) return;
    }
  };
  await visit(folder);
  return files;
}
