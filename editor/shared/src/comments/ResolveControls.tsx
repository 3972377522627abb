import { Badge, IconButton } from "@zorvy/design-system";
import { t } from "./messages.ts";

interface ResolveControlsProps {
  isResolved: boolean;
  isDisabled?: boolean;
  onChange(isResolved: boolean): void;
}

/** The state of a thread next to its author, and the button that resolves or reopens it. */
export function ResolveControls({ isResolved, isDisabled, onChange }: ResolveControlsProps) {
  return (
    <>
      {isResolved && <Badge tone="success">{t("resolved")}</Badge>}
      <IconButton
        icon={isResolved ? "reopen" : "success"}
        label={t(isResolved ? "reopen" : "resolve")}
        testId="comment-resolve"
        isDisabled={isDisabled}
        onClick={() => onChange(!isResolved)}
      />
    </>
  );
}
