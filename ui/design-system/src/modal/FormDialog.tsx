import { useLayoutEffect, useRef, useState } from "react";
import { layerStack } from "../layers/LayerStack.ts";
import { t } from "../messages.ts";
import { ModalFrame, type ModalFrameProps } from "./ModalFrame.tsx";
import { modalStore } from "./ModalStore.ts";

export interface FormDialogProps extends Pick<ModalFrameProps, "title" | "testId" | "children"> {
  /** In place of "Apply". */
  applyText?: string;
  isApplyDisabled?: boolean;
  /** It closes the dialog itself, unless it refuses what was entered. */
  onApply(): void;
}

/** The inside of the page's dialog where that is a form, which the user applies or cancels. */
export function FormDialog({ applyText = t("apply"), isApplyDisabled, onApply, ...frame }: FormDialogProps) {
  useLayoutEffect(() => layerStack.countOnPlace(), []);
  return (
    <ModalFrame
      {...frame}
      buttons={[
        { text: t("cancel"), onClick: modalStore.closeModal },
        { text: applyText, view: "brand", testId: "apply", isDisabled: isApplyDisabled, onClick: onApply },
      ]}
    />
  );
}

/**
 * What the user has changed in a form. Show `changed`, but apply `latest()`: Enter in a field hands over its value and
 * sends the form in one go, before anything is rendered again.
 */
export function useFormChanges<Values extends object>() {
  const [changed, setChanged] = useState<Partial<Values>>({});
  const kept = useRef(changed);
  const change = (more: Partial<Values>) => {
    kept.current = { ...kept.current, ...more };
    setChanged(kept.current);
  };
  return { changed, change, latest: () => kept.current };
}
