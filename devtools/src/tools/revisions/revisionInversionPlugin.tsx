/*
 * Makes the inversion command available in two ways: exposed as a function that accepts a revision
 * id, and as a button in the settings.
 */
import { Button } from "@zorvy/design-system";
import { definePlugin } from "../../host/Plugin.ts";
import { ActionRow } from "../../tasks/ActionRow.tsx";
import { invertRevisions } from "./invertRevisions.ts";

export const revisionInversionPlugin = definePlugin({
  id: "quarvel.revisionInversion",
  meta: {
    title: "Revision Inversion",
    description: "Вставки становятся удалениями, а удаления — вставками: `devtools.invertRevisions(id)`.",
    order: 240,
  },
  init({ expose, addSettings }) {
    expose("invertRevisions", invertRevisions);
    // The button calls the command without arguments, as a press event passed on as `id` would
    // match no revision.
    addSettings(() => (
      <ActionRow>
        <Button onClick={() => invertRevisions()}>Invert all revisions</Button>
      </ActionRow>
    ));
  },
});
