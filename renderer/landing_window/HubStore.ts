import { DocumentKind } from "@zorvy/constants";
import type { MenuItem } from "@zorvy/design-system";
import { analytics, pageConnection, type QuickFolderRole } from "@zorvy/desktop-ipc";
import { Initable, observable, service } from "@zorvy/signals";
import { recentFilesStore } from "./files/RecentFilesStore.ts";
import { recoverableDraftsStore } from "./files/RecoverableDraftsStore.ts";
import { landingApi, responseOf } from "./landingApi.ts";

/** The state of the start window. Refreshes its lists and creates documents. */
export class HubStore extends Initable {
  /** The kinds of documents that can be created. */
  @observable.ref accessor kinds: readonly DocumentKind[] = [];
  /** Whether the lists were loaded, so that an empty list means that there are no files. */
  @observable.ref accessor isLoaded = false;
  /** Additional menu items for developers, below the links to the support site. */
  @observable.ref accessor developerItems: () => readonly MenuItem[] = () => [];

  override init(): void {
    super.init();
    const refresh = () => void this.#refresh();
    const stopListening = landingApi.RecoverableDraftsChanged.handle((_, ok) => {
      refresh();
      return ok();
    });
    this.onDestroy(stopListening);
    // Other windows and programs may have changed the files since then.
    window.addEventListener("focus", refresh);
    this.onDestroy(() => window.removeEventListener("focus", refresh));
    pageConnection.onReconnected(refresh);
    refresh();
  }

  create(kind: DocumentKind): void {
    analytics.count(["Hub", "Create", DocumentKind[kind], "Click"]);
    void responseOf(landingApi.OpenEmpty.ask(kind));
    // Removes the focus: otherwise, a user who begins to type before the new window appears would press the button
    // again with each space.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  }

  /** Lets the user choose a file to open, beginning in a quick folder or in the default one of the system. */
  selectFile(folder: QuickFolderRole | null): void {
    analytics.count(["Hub", "Open", folder ?? "File", "Click"]);
    void responseOf(landingApi.SelectFile.ask(folder));
  }

  async #refresh(): Promise<void> {
    const [kinds] = await Promise.all([
      responseOf(landingApi.EditableKinds.ask()),
      recentFilesStore.refresh(),
      recoverableDraftsStore.refresh(),
    ]);
    if (kinds.ok) this.kinds = kinds.payload;
    this.isLoaded = true;
  }
}

export const hubStore = service(HubStore);
