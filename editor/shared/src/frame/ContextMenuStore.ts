import type { AnchorRect } from "@zorvy/design-system/core";
import { logger, observable, service } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import type { Entry } from "../actions/Entry.ts";
import { type ContextMenuGroup, isContributionShown, type MenuGroup } from "../Feature.ts";
import { frameStore } from "./FrameStore.ts";
import { runBeforeInput } from "./openDialog.ts";

/** In milliseconds: how long the menu waits for asynchronous entries. Later ones move the others under the pointer. */
const ENTRIES_TIMEOUT_MS = 350;

/** The context menu of the document, with the groups of all features. */
export class ContextMenuStore {
  @observable.ref accessor opened: { anchor: AnchorRect; groups: readonly MenuGroup[] } | undefined;
  #openings = 0;

  /**
   * Opens the menu at a point of the window, or next to a rectangle. The selection must be set before. `wanted` limits
   * the menu to certain groups.
   */
  async open(
    anchor: AnchorRect,
    wanted: readonly ContextMenuGroup[] = frameStore.contributions(({ contextMenu }) => contextMenu),
  ): Promise<void> {
    this.close();
    const opening = this.#openings;
    const groups = wanted.filter(isContributionShown);
    const found = observable.map<ContextMenuGroup, readonly Entry[]>([], { deep: false });
    const searches = groups.map((group) =>
      group.findEntries?.().then(
        (entries) => found.set(group, entries),
        (error) => logger.warn("Unable to find entries for the context menu", "ui", { error }),
      ),
    );
    const show = () => {
      if (opening !== this.#openings || !groups.length) return;
      this.opened = {
        anchor,
        groups: groups.flatMap((group) => [
          { order: group.order, entries: () => found.get(group) ?? [] },
          { order: group.order, entries: group.entries ?? [] },
        ]),
      };
    };
    if (searches.some(Boolean))
      await runBeforeInput(Promise.race([Promise.all(searches), sleep(ENTRIES_TIMEOUT_MS)]), show);
    else show();
  }

  close(): void {
    this.#openings++;
    this.opened = undefined;
  }
}

export const contextMenuStore = service(ContextMenuStore);
