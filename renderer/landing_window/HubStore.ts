import { DocumentKind } from "@zorvy/constants";
import type { MenuItem } from "@zorvy/design-system";
import { analytics, pageConnection, type QuickFolderRole } from "@zorvy/desktop-ipc";
import { Initable, observable, service } from "@zorvy/signals";
import { recentFilesStore } from "./files/RecentFilesStore.ts";
import { recoverableDraftsStore } from "./files/RecoverableDraftsStore.ts";
import { answerOf, landingApi } from "./landingApi.ts";

/** Keeps what the hub shows up to date, and begins new work. */
export class HubStore extends Initable {
  /** The kinds of document that can be created. */
  @observable.ref accessor kinds: readonly DocumentKind[] = [];
  /** Whether the first answers have come, so that an empty list is truly empty. */
  @observable.ref accessor isLoaded = false;
  /** What developers find below the ways to the support site. */
  @observable.ref accessor developerItems: () => readonly MenuItem[] = () => [];

  override init(): void {
    super.init();
    const refresh = () => void this.#refresh();
    const stopListening = landingApi.RecoverableDraftsChanged.handle((_, ok) => {
      refresh();
      return ok();
    });
    this.onDestroy(stopListening);
    // Other windows and other programs have had their way with the files meanwhile.
    window.addEventListener("focus", refresh);
    this.onDestroy(() => window.removeEventListener("focus", refresh));
    pageConnection.onReconnected(refresh);
    refresh();
  }

  create(kind: DocumentKind): void {
    analytics.count(["Hub", "Create", DocumentKind[kind], "Click"]);
    void answerOf(landingApi.OpenEmpty.ask(kind));
    // Who begins to type before the new window is there would press the same button again with each space.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  }

  /** Lets the user choose a file to open, beginning in a quick folder or where the system likes. */
  selectFile(folder: QuickFolderRole | null): void {
    analytics.count(["Hub", "Open", folder ?? "File", "Click"]);
    void answerOf(landingApi.SelectFile.ask(folder));
  }

  async #refresh(): Promise<void> {
    const [kinds] = await Promise.all([
      answerOf(landingApi.EditableKinds.ask()),
      recentFilesStore.refresh(),
      recoverableDraftsStore.refresh(),
    ]);
    if (kinds.ok) this.kinds = kinds.payload;
    this.isLoaded = true;
  }
}

export const hubStore = service(HubStore);
