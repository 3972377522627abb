import { buildUserRects, collaboratorNodes, findHoveredUsers, type Pane, type UserRect } from "@zorvy/grid";
import { containsCell, intersectRanges, type RangePath, rangeOf } from "@zorvy/ranges";
import { action, compareShallow, computed, Initable, observable, reaction, runInAction, service } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { pointerStore } from "../grid/PointerStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { sheetScene } from "../grid/SheetScene.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { collaboratorsStore } from "./CollaboratorsStore.ts";

const FORCED_MS = 2000;
const LABEL_DELAY_MS = 50;

/** Frames the selections of the other users, and shows the names of those under the pointer. */
export class CollaboratorsOverlayStore extends Initable {
  /** Whether the labels of `forcedUsersToShow` are shown regardless of the pointer. */
  @observable.ref accessor forceShow = false;
  @observable.ref accessor forcedUsersToShow: readonly string[] = [];
  /** The ids of the users whose labels are visible. */
  @observable.ref accessor labelledUserIds: readonly string[] = [];
  #stopForcing = () => {};

  override init(): void {
    super.init();
    sheetScene.add((pane) => collaboratorNodes(this.userRectsIn(pane), scrollStore.zoom));
    this.onDestroy(() => this.#stopForcing());
    let stopWaiting = () => {};
    reaction(
      () => this.#wanted,
      (wanted) => {
        // The label of another user disappears at once, but new labels appear only after a delay, so that they don't
        // flicker while the pointer moves across frames.
        const main = this.mainHoveredUserId;
        if (main !== undefined && !this.forceShow)
          this.labelledUserIds = this.labelledUserIds.filter((id) => id === main);
        stopWaiting();
        stopWaiting = startTimer(() => runInAction(() => (this.labelledUserIds = wanted)), LABEL_DELAY_MS);
      },
    );
    this.onDestroy(() => stopWaiting());
  }

  userRectsIn(pane: Pane): readonly UserRect[] {
    const { geometry } = gridDataStore;
    const collaborators = collaboratorsStore.users.values();
    return buildUserRects({
      activeSheetIndex: sheetsStore.activeSheetIndex,
      geometry,
      zoom: scrollStore.zoom,
      collaborators,
      pane,
    });
  }

  /** The ids of the users whose frames are under the pointer, or whose labels are forced. */
  @computed({ equals: compareShallow }) get hoveredUserIds(): readonly string[] {
    if (this.forcedUsersToShow.length) return this.forcedUsersToShow;
    const { hovered, dataX, dataY, position } = pointerStore;
    if (!hovered || !collaboratorsStore.users.size) return [];
    if (containsCell(selectionStore.activeCell, hovered.row, hovered.column)) return [];
    const pane = panesStore.getPaneByPosition(position);
    return findHoveredUsers(this.userRectsIn(pane), { x: dataX - pane.origin.x, y: dataY - pane.origin.y });
  }

  get mainHoveredUserId(): string | undefined {
    return this.hoveredUserIds[0];
  }

  /** Shows the labels of those users for a moment whose ranges are visible. */
  @action.bound forceShowUsersInViewport(users: readonly { id: string; path: RangePath }[]): void {
    const isSeen = (path: RangePath) =>
      path[0] === sheetsStore.activeSheetIndex &&
      panesStore.panes.some(({ range }) => !!intersectRanges(range, rangeOf(path)));
    const seen = users.filter(({ path }) => isSeen(path)).map(({ id }) => id);
    if (!seen.length) return;
    this.#stopForcing();
    [this.forceShow, this.forcedUsersToShow] = [true, seen.reverse()];
    this.#stopForcing = startTimer(
      () => runInAction(() => ([this.forceShow, this.forcedUsersToShow] = [false, []])),
      FORCED_MS,
    );
  }

  /** Scrolls to the selection of another user, also on another sheet. */
  @action.bound showCollaborator(id: string): void {
    const { path } = collaboratorsStore.users.get(id) ?? {};
    if (!path) return;
    const [sheet, row, column] = path.path;
    sheetsStore.setActiveSheetByIndex(sheet);
    const isSeen = panesStore.panes.some(
      ({ range }) => path.selection && intersectRanges(range, rangeOf(path.selection)),
    );
    if (!isSeen) scrollStore.updateScroll([Math.max(row, 0), Math.max(column, 0)]);
  }

  @computed({ equals: compareShallow }) get #wanted(): readonly string[] {
    return this.forceShow ? this.hoveredUserIds : this.hoveredUserIds.slice(0, 1);
  }
}

export const collaboratorsOverlayStore = service(CollaboratorsOverlayStore);
