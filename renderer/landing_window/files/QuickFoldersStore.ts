import type { QuickFolder, QuickFolderRole } from "@zorvy/desktop-ipc";
import { Initable, observable, service } from "@zorvy/signals";
import { landingApi, responseOf } from "../landingApi.ts";
import { t } from "../messages.ts";

/** The user's standard folders, such as "Documents". */
export class QuickFoldersStore extends Initable {
  @observable.ref accessor folders: readonly QuickFolder[] = [];

  override init(): void {
    super.init();
    void this.load();
  }

  async load(): Promise<void> {
    const answer = await responseOf(landingApi.QuickFolders.ask());
    if (answer.ok) this.folders = answer.payload;
  }

  /**
   * Returns the label of a folder: its own name, or a translation of the English default name, which file managers also
   * translate.
   */
  labelOf(role: QuickFolderRole): string {
    const name = this.folders.find((folder) => folder.role === role)?.osName;
    return name && name.toLowerCase() !== role ? name : t(role);
  }
}

export const quickFoldersStore = service(QuickFoldersStore);
