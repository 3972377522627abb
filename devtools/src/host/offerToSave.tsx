import { ModalFrame, modalStore, Typography } from "@zorvy/design-system";
import { desktopActions, documentHost } from "@zorvy/editor-shared";
import { when } from "@zorvy/signals";

/** The maximum time until a save starts. The application may refuse to save, and then shows the reason itself. */
const MAX_SAVE_START_MS = 10_000;

/** Offers to save unsaved changes before the document's page is left. Returns whether everything is saved. */
export async function offerToSave(): Promise<boolean> {
  await whenSettled();
  if (isSaved()) return true;
  if (!(await askToSave())) return false;
  desktopActions.save();
  await when(() => isSaving() || isSaved(), { timeout: MAX_SAVE_START_MS });
  await whenSettled();
  return isSaved();
}

const whenSettled = () => when(() => !isSaving());

/** While a save waits for an answer of the user, only `isSaving` is set. */
function isSaving(): boolean {
  return documentHost.isSaving || documentHost.saveState === "saving";
}

function isSaved(): boolean {
  return documentHost.saveState === undefined || documentHost.saveState === "saved";
}

function askToSave(): Promise<boolean> {
  return new Promise((resolve) => {
    const save = () => {
      resolve(true);
      modalStore.closeModal();
    };
    modalStore.openModal(
      <ModalFrame
        title="Сначала сохранить документ?"
        testId="devtools-save-first"
        buttons={[
          { text: "Отмена", onClick: modalStore.closeModal },
          { text: "Сохранить", view: "brand", onClick: save, testId: "devtools-save" },
        ]}
      >
        <Typography as="p">Документ закроется, а в нём есть несохранённые изменения.</Typography>
      </ModalFrame>,
      { onHide: () => resolve(false) },
    );
  });
}
