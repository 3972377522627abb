import { observer } from "@zorvy/signals/react";
import { Suspense } from "react";
import { useFocusReturn } from "./layers/useLayer.ts";
import { Modal } from "./modal/Modal.tsx";
import { type ModalStore, modalStore } from "./modal/ModalStore.ts";
import { SharedTooltip } from "./tooltip/SharedTooltip.tsx";

/** Shows the dialog of `modalStore` and the tooltips of all controls. Each page must mount it once. */
export function Overlays() {
  return (
    <>
      <SingleModal />
      <SharedTooltip />
    </>
  );
}

const SingleModal = observer(() => modalStore.shown && <ShownModal shown={modalStore.shown} />);

function ShownModal({ shown }: { shown: NonNullable<ModalStore["shown"]> }) {
  // If one dialog follows another, the focus finally returns to where it was before the first.
  useFocusReturn();
  return (
    <Suspense>
      <Modal key={shown.key} {...shown.modalProps} onClose={shown.closable ? modalStore.closeModal : undefined}>
        {shown.content}
      </Modal>
    </Suspense>
  );
}
