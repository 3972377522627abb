/*
 * Shows nothing while idle, the error's message in an alert after a failure, and otherwise a
 * spinner or success icon with the `status` role.
 */
import { Alert, Icon, Spinner } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import type { TaskStatus } from "./TaskStatus.ts";

/** Shows the status of an action. */
export const TaskStatusView = observer(({ status: { value, error } }: { status: TaskStatus }) => {
  if (value === "idle") return null;
  if (value === "error") return <Alert tone="danger" subtitle={error} />;
  return <span role="status">{value === "running" ? <Spinner /> : <Icon name="success" />}</span>;
});
