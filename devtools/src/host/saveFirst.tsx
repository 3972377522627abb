import { ModalFrame, modalStore, Typography } from "@zorvy/design-system";
import { desktopActions, documentHost } from "@zorvy/editor-shared";
import { when } from "@zorvy/signals";

/** The application may have its reasons not to save now. It tells them itself. */
const BEGINNING_MS = 10_000;

/**
 * Lets the developer save what isn't saved yet, before something leaves the page's document. Returns whether nothing
 * can be lost any more.
 */
export async function saveFirst(): Promise<boolean> {
  await whenSettled();
  if (isSaved()) return true;
  if (!(await askToSave())) return false;
  desktopActions.save();
  await when(() => isSaving() || isSaved(), { timeout: BEGINNING_MS });
  await whenSettled();
  return isSaved();
}

const whenSettled = () => when(() => !isSaving());

/** A save that waits for the user's answer isn't shown as one. */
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
