/*
 * Lets the developer enter an instruction and a JSON context, and shows the evaluation like a
 * recorded one. The input lives in the inspector, so it outlasts this component; the status and
 * the result are local.
 */
import { Button, TextArea } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { useState } from "react";
import { TaskStatus } from "../../tasks/TaskStatus.ts";
import { TaskStatusView } from "../../tasks/TaskStatusView.tsx";
import { EvaluationDetails } from "./EvaluationDetails.tsx";
import type { FieldInspector, FieldRecord } from "./FieldInspector.ts";
import { parseSandboxContext } from "./parseSandboxContext.ts";

/** Evaluates an instruction in a context, both of which the developer enters. */
export const Sandbox = observer(({ inspector }: { inspector: FieldInspector }) => {
  // The inspector tracks only the reference to this object. The handlers below therefore replace
  // it with a copy, since changing a property in place would not update the view.
  const { sandbox } = inspector;
  const [status] = useState(() => new TaskStatus());
  const [record, setRecord] = useState<FieldRecord>();
  const run = () =>
    status.run("fields.evaluate", () => {
      // Clears the old result first. If parsing the context or evaluating then throws, no result
      // of an earlier input stays next to the error.
      setRecord(undefined);
      setRecord(inspector.evaluate(sandbox.instruction, parseSandboxContext(sandbox.context)));
    });
  return (
    <div>
      <form
        onSubmit={(event) => {
          // Without this the browser would submit the form and reload the page.
          event.preventDefault();
          void run();
        }}
      >
        <TextArea
          label="Инструкция"
          spellCheck={false}
          value={sandbox.instruction}
          onChange={(instruction) => (inspector.sandbox = { ...sandbox, instruction })}
        />
        <TextArea
          label="Контекст (JSON)"
          spellCheck={false}
          rows={6}
          maxRows={20}
          value={sandbox.context}
          onChange={(context) => (inspector.sandbox = { ...sandbox, context })}
        />
        <Button type="submit" view="brand">
          Вычислить
        </Button>
        {status.value === "error" && <TaskStatusView status={status} />}
      </form>
      {record ? <EvaluationDetails record={record} /> : <p>Здесь появится результат</p>}
    </div>
  );
});
