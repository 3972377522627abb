import { Button } from "@zorvy/design-system";
import { appStore, DeadlockReason } from "@zorvy/editor-shared";
import { offerToSave } from "../../host/offerToSave.tsx";
import { definePlugin, type Plugin } from "../../host/Plugin.ts";
import { ActionRow } from "../../tasks/ActionRow.tsx";
import { TaskStatus } from "../../tasks/TaskStatus.ts";

/** Adds buttons that open other screens. `showOldViewer` opens the document in the old viewer, if there is one. */
export function locationsPlugin(showOldViewer?: () => void): Plugin {
  return definePlugin({
    id: "core.locations",
    meta: { title: "Locations", description: "Переход к другим экранам: `devtools.navigation`.", order: 150 },
    init({ expose, addSettings }) {
      const status = new TaskStatus();
      const errorPage = () => status.run("navigation.errorPage", showErrorPage);
      expose("navigation", { errorPage, oldPagora: showOldViewer });
      addSettings(() => (
        <ActionRow label="Locations" status={status}>
          <Button onClick={() => void errorPage()}>Error page</Button>
          <Button isDisabled={!showOldViewer} onClick={showOldViewer}>
            Old Pagora
          </Button>
        </ActionRow>
      ));
    },
  });
}

/** The user can leave the error page only by reloading. */
async function showErrorPage(): Promise<void> {
  if (await offerToSave()) appStore.enterDeadlocked(DeadlockReason.CAN_NOT_LOAD);
}
