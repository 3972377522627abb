import { Badge, IconButton } from "@zorvy/design-system";
import { t } from "./messages.ts";

interface ResolveControlsProps {
  isResolved: boolean;
  isDisabled?: boolean;
  onChange(isResolved: boolean): void;
}

/** Stands beside the author of a thread: whether it is resolved, and the button that changes it. */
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
