import type { Picture } from "@zorvy/graphics";
import { loadCellPicture } from "@zorvy/grid";
import { AtomMap, service } from "@zorvy/signals";
import { commandManager } from "../editing/CommandManager.ts";

/** The pictures that stand in cells. Each is loaded when it's first seen. */
export class CellPicturesStore {
  readonly #pictures = new AtomMap<string, Picture>();
  readonly #asked = new Set<string>();

  readonly pictureOf = (name: string): Picture | undefined => {
    if (!this.#asked.has(name)) {
      this.#asked.add(name);
      void this.#load(name);
    }
    return this.#pictures.get(name);
  };

  /** Names come from the bytes, so they never stand for another picture. */
  async #load(name: string): Promise<void> {
    this.#pictures.set(name, await loadCellPicture(commandManager.model, name));
  }
}

export const cellPicturesStore = service(CellPicturesStore);
