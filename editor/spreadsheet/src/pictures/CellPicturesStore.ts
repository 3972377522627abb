import type { Picture } from "@zorvy/graphics";
import { getPictureAbsence, loadCellPicture, watchPictureSource } from "@zorvy/grid";
import { AtomMap, service } from "@zorvy/signals";
import { commandManager } from "../editing/CommandManager.ts";

/**
 * The pictures in cells. Each is loaded when it is first visible. `pictureOf` returns `undefined` until that has
 * finished.
 */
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

  /** The names are derived from the contents, so they never refer to another picture. */
  async #load(name: string): Promise<void> {
    const { model } = commandManager;
    const picture = await loadCellPicture(model, name);
    const source = await picture.fetchSource();
    const { content } = model.zorvyRichData.richData[name]?.asset ?? {};
    if (!picture.content && getPictureAbsence(content) === "loading") this.#pictures.delete(name);
    else this.#pictures.set(name, picture);
    watchPictureSource(content, source, () => void this.#load(name));
  }
}

export const cellPicturesStore = service(CellPicturesStore);
