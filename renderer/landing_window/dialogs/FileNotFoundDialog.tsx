import { ModalFrame, modalStore } from "@zorvy/design-system";
import { t } from "./messages.tsx";

/** Shows that a file in the list no longer exists. Replaces the current dialog. */
export function showFileNotFound(): void {
  modalStore.openModal(<FileNotFoundDialog />);
}

function FileNotFoundDialog() {
  const buttons = [{ text: t("got_it_button"), view: "brand", onClick: modalStore.closeModal }] as const;
  return (
    <ModalFrame title={t("not_found_title")} buttons={buttons}>
      {t("not_found_description")}
    </ModalFrame>
  );
}
