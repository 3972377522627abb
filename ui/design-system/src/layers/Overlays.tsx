import { observer } from "@zorvy/signals/react";
import { Suspense } from "react";
import { Modal } from "../modal/Modal.tsx";
import { modalStore } from "../modal/ModalStore.ts";
import { SharedTooltip } from "../tooltip/SharedTooltip.tsx";

/** A page mounts this once: it shows the dialog of `modalStore`, and the tooltips of all controls. */
export function Overlays() {
  return (
    <>
      <SingleModal />
      <SharedTooltip />
    </>
  );
}

const SingleModal = observer(() => {
  const { shown } = modalStore;
  if (!shown) return null;
  return (
    <Suspense>
      <Modal key={shown.key} {...shown.modalProps} onClose={shown.closable ? modalStore.closeModal : undefined}>
        {shown.content}
      </Modal>
    </Suspense>
  );
});
