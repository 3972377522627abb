import { logger, observable, service } from "@zorvy/signals";
import type { ModelTreeNode } from "@zorvy/zizove";
import type { EquationLayout } from "./PageLayout.ts";

const loaders = {
  autofit: () => import("./autofit/fillColumnsToFit.ts"),
  lineBreaking: () => import("linebreak"),
};

/**
 * Optional modules of the layout that few documents need. Pages are first laid out without them, and again after a
 * module was loaded.
 */
export class LayoutExtras {
  /** Before this is loaded, all equations are displayed in a single line. */
  @observable.ref accessor layOutEquation: ((equation: ModelTreeNode) => EquationLayout) | undefined;
  @observable.ref accessor autofit: typeof import("./autofit/fillColumnsToFit.ts") | undefined;
  /** Before this is loaded, lines can break between any two ideographs. */
  @observable.ref accessor lineBreaking: typeof import("linebreak") | undefined;
  readonly #loads = new Map<keyof typeof loaders, Promise<void>>();

  /** The loaded modules. Observable, and changes with each module. */
  get loadedModules(): unknown[] {
    return [this.layOutEquation, this.autofit, this.lineBreaking];
  }

  /** Starts loading a module, unless this has been done before. After a failure, the next call tries again. */
  load(part: keyof typeof loaders): void {
    if (!this.#loads.has(part)) this.#loads.set(part, this.#load(part));
  }

  /** Resolves when all requested modules have been loaded, or have failed to load. */
  async whenLoaded(): Promise<void> {
    await Promise.all(this.#loads.values());
  }

  async #load(part: keyof typeof loaders): Promise<void> {
    try {
      Object.assign(this, { [part]: await loaders[part]() });
    } catch (error) {
      this.#loads.delete(part);
      logger.error(`Unable to load a part of the layout: ${part}`, "mapper", { error });
    }
  }
}

export const layoutExtras = service(LayoutExtras);
