import { appStore } from "@zorvy/editor-shared";
import { repairLists } from "@zorvy/sheet-operations";
import { Initable, service } from "@zorvy/signals";
import { commandManager } from "../editing/CommandManager.ts";

/** Mends the lists of a workbook once, when it has been loaded. That is no edit of the user's. */
class ListRepair extends Initable {
  override init(): void {
    super.init();
    // Everybody else has to know the workbook first.
    commandManager.emitter.subscribe("afterLoad", () => queueMicrotask(() => this.#repair()));
  }

  #repair(): void {
    if (this.destroyed || appStore.isReadonly) return;
    commandManager.change({ actionName: "repairLists", skipAddToUndoManager: true }, repairLists);
  }
}

export const listRepair = service(ListRepair);
