import { type ComponentProps, type ReactNode, useState } from "react";
import { Button } from "../buttons/Button.tsx";
import { IconButton } from "../buttons/IconButton.tsx";
import { classNames } from "../classNames.ts";
import { keepFocus } from "../focus/keepFocus.ts";
import { Icon } from "../icons/Icon.tsx";
import { t } from "../messages.ts";
import type { Tone } from "../theme/Tone.ts";
import type { NoticeAction } from "./NoticeAction.ts";
import "./Alert.css";

export interface AlertProps extends Omit<ComponentProps<"div">, "title" | "children"> {
  tone: Tone;
  title?: ReactNode;
  subtitle?: ReactNode;
  /** Replaces the icon. */
  picture?: ReactNode;
  actions?: readonly NoticeAction[];
  /** Whether the notice is a banner across the window instead of a box. */
  isBanner?: boolean;
  /** Whether there is a close button that hides the notice. */
  closable?: boolean;
  /** Called by a close button. Without `closable`, the caller must hide the notice. */
  onClose?(): void;
  /** The accessible name of the close button. */
  closeLabel?: string;
  testId?: string;
}

/** A permanent notice. For temporary ones use `toastStore`. */
export function Alert(props: AlertProps) {
  const {
    tone,
    title,
    subtitle,
    picture,
    actions,
    isBanner,
    closable,
    onClose,
    closeLabel = t("close"),
    testId,
    ...rest
  } = props;
  const [isClosed, setClosed] = useState(false);
  if (isClosed) return null;
  const close = () => {
    setClosed(closable ?? false);
    onClose?.();
  };
  // The buttons don't take the focus.
  const button = { size: "sm", onMouseDown: keepFocus } as const;
  return (
    <div
      role={tone === "danger" ? "alert" : "status"}
      {...rest}
      className={classNames("tessel-alert", isBanner && "tessel-banner", rest.className)}
      data-tone={tone}
      data-testid={testId}
    >
      {picture ?? <Icon name={tone} />}
      <div className="tessel-alert-body">
        <div className="tessel-alert-text">
          {title && <span className="tessel-alert-title">{title} </span>}
          {subtitle}
        </div>
        {!!actions?.length && (
          <div className="tessel-alert-actions">
            {actions.map(({ text, onClick, ...action }) => (
              <Button key={text} {...button} {...action} onClick={() => onClick()}>
                {text}
              </Button>
            ))}
          </div>
        )}
      </div>
      {(closable || onClose) && <IconButton {...button} icon="close" label={closeLabel} onClick={close} />}
    </div>
  );
}
