import type { QuickFolder, QuickFolderRole } from "@zorvy/desktop-ipc";
import { Initable, observable, service } from "@zorvy/signals";
import { answerOf, landingApi } from "../landingApi.ts";
import { t } from "../messages.ts";

/** The user's usual folders. */
export class QuickFoldersStore extends Initable {
  @observable.ref accessor folders: readonly QuickFolder[] = [];

  override init(): void {
    super.init();
    void this.load();
  }

  async load(): Promise<void> {
    const answer = await answerOf(landingApi.QuickFolders.ask());
    if (answer.ok) this.folders = answer.payload;
  }

  /** The folder's own name, unless that is the English one, which file managers translate too. */
  labelOf(role: QuickFolderRole): string {
    const name = this.folders.find((folder) => folder.role === role)?.osName;
    return name && name.toLowerCase() !== role ? name : t(role);
  }
}

export const quickFoldersStore = service(QuickFoldersStore);
