/*
 * Adds a settings row with a button that copies the logger's mandatory fields to the clipboard as
 * indented JSON.
 */
import { Button } from "@zorvy/design-system";
import { logger } from "@zorvy/signals";
import { definePlugin } from "../../host/Plugin.ts";
import { ActionRow } from "../../tasks/ActionRow.tsx";
import { TaskStatus } from "../../tasks/TaskStatus.ts";

/**
 * The fields are read at the time of the press, so they reflect the session as it is then.
 */
const copyInfo = () => navigator.clipboard.writeText(JSON.stringify(logger.getLoggerMandatoryFields(), null, 2));

/** Copies the fields that are included in each log entry. */
export const sessionInfoPlugin = definePlugin({
  id: "core.sessionInfo",
  meta: {
    title: "Session Info",
    description: "Копирование обязательных полей логгера для диагностики текущей сессии.",
    order: 15,
  },
  init({ addSettings }) {
    // Shared by the row and the task. It's created outside the render function, so rendering again
    // doesn't replace it.
    const status = new TaskStatus();
    addSettings(() => (
      <ActionRow label="Session" status={status}>
        <Button onClick={() => void status.run("sessionInfo.copy", copyInfo)}>Copy info</Button>
      </ActionRow>
    ));
  },
});
