import { type ReactNode, useLayoutEffect, useRef } from "react";
import { flushSync } from "react-dom";
import { Button } from "../buttons/Button.tsx";
import { IconButton } from "../buttons/IconButton.tsx";
import { focusRegion } from "../layers/focusRegion.ts";
import { t } from "../messages.ts";
import { Typography } from "../text/Typography.tsx";
import "./panels.css";

interface PanelFormProps {
  title: string;
  onSave(): void;
  onCancel(): void;
  children: ReactNode;
}

/** A form that replaces the list of a panel until it is saved or cancelled. Its buttons are always visible. */
export function PanelForm({ title, onSave, onCancel, children }: PanelFormProps) {
  const form = useRef<HTMLFormElement>(null);
  // The control that has opened the form is removed, so the form must take the focus.
  useLayoutEffect(() => void focusRegion(form.current!), []);
  return (
    <form
      ref={form}
      className="tessel-panel-form"
      aria-label={title}
      tabIndex={-1}
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        // React also reports the submission of forms in popups.
        if (event.target !== event.currentTarget) return;
        const findWrong = () => form.current?.querySelector<HTMLElement>("[aria-invalid=true]");
        if (!findWrong()) flushSync(onSave);
        findWrong()?.focus();
      }}
    >
      <div className="tessel-panel-form-title">
        <IconButton icon="arrowLeft" label={t("back")} testId="form-back" onClick={onCancel} />
        <Typography as="h3" typography="body-md-medium" lines={1}>
          {title}
        </Typography>
      </div>
      {children}
      <div className="tessel-panel-form-buttons">
        <Button testId="form-cancel" onClick={onCancel}>
          {t("cancel")}
        </Button>
        <Button view="brand" type="submit" testId="form-save">
          {t("save")}
        </Button>
      </div>
    </form>
  );
}
