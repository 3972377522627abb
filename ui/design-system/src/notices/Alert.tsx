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
  /** Stands in the place of the tone's icon. */
  picture?: ReactNode;
  actions?: readonly NoticeAction[];
  /** Spans the window under a bar, in place of being a box among other things. */
  isBanner?: boolean;
  /** Gives it a cross with which it hides itself. */
  closable?: boolean;
  /** Gives it a cross that leaves the hiding to the caller. */
  onClose?(): void;
  /** What a screen reader says of the cross. */
  closeLabel?: string;
  testId?: string;
}

/** A notice that stays as long as its reason does. For passing news there is `toastStore`. */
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
  // Its buttons leave the focus with the user's work.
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
