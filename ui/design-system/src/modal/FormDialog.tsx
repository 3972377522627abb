import { useLayoutEffect, useRef, useState } from "react";
import { layerStack } from "../layers/LayerStack.ts";
import { t } from "../messages.ts";
import { ModalFrame, type ModalFrameProps } from "./ModalFrame.tsx";
import { modalStore } from "./ModalStore.ts";

export interface FormDialogProps extends Pick<ModalFrameProps, "title" | "testId" | "children"> {
  /** The text of the main button. Default: "Apply". */
  applyText?: string;
  isApplyDisabled?: boolean;
  /** Must close the dialog, unless the input is invalid. */
  onApply(): void;
}

/** The content of a dialog with a form that the user can apply or cancel. */
export function FormDialog({ applyText = t("apply"), isApplyDisabled, onApply, ...frame }: FormDialogProps) {
  useLayoutEffect(() => layerStack.requireSelection(), []);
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
 * Tracks the changes in a form. Render `changed`, but apply `latest()`: Enter in a field changes its value and submits
 * the form before the next render.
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
