/*
 * Shows a recorded evaluation: its status and origin, the marked instruction, and the raw data in
 * two tabs. Everything but the facts from the record itself is parsed from the record's JSON
 * snapshot. A truncated snapshot has lost its structure, so each part checks `truncated` before it
 * reads the evaluation or source.
 */
import { Badge, Button, Tabs } from "@zorvy/design-system";
import { memo, useState } from "react";
import { DataTree } from "../../values/DataTree.tsx";
import { CopyButton } from "./CopyButton.tsx";
import type { FieldRecord, FieldSnapshot } from "./FieldInspector.ts";
import { MarkedInstruction } from "./MarkedInstruction.tsx";
import { EVALUATION_STATUSES, formatRecordTime } from "./outcomes.ts";

type Part = "result" | "ast";

const PARTS: readonly { itemKey: Part; label: string }[] = [
  { itemKey: "result", label: "Результат" },
  { itemKey: "ast", label: "AST" },
];

/** Shows one evaluation of a field. */
export const EvaluationDetails = memo(({ record }: { record: FieldRecord }) => {
  // Survives the selection of another record, as the parent sets no key. `Inspection` does have
  // the record's id as its key, so it returns to the tree then.
  const [part, setPart] = useState<Part>("result");
  // Parsed on each render; `memo` avoids that while the record stays the same object.
  const snapshot: FieldSnapshot = JSON.parse(record.snapshot);
  return (
    <section aria-label="Вычисление">
      <Facts record={record} snapshot={snapshot} />
      {snapshot.truncated ? (
        <p>Снимок усечён. Полная инструкция недоступна.</p>
      ) : (
        <MarkedInstruction text={snapshot.source.instruction} evaluation={snapshot.evaluation} />
      )}
      <Tabs label="Данные вычисления" items={PARTS} selectedKey={part} onChange={(key) => setPart(key)}>
        <Inspection key={record.id} data={partOf(snapshot, part)} />
      </Tabs>
    </section>
  );
});

function Facts({ record, snapshot }: { record: FieldRecord; snapshot: FieldSnapshot }) {
  const stage = snapshot.truncated ? undefined : snapshot.evaluation.failureStage;
  // Sandbox records have no mode, and a successful evaluation has no failure stage. Such gaps are
  // filtered out before joining.
  const facts = [
    record.origin,
    record.mode,
    formatRecordTime(record),
    `#${record.id}`,
    stage && (stage === "parse" ? "Ошибка парсинга" : "Ошибка вычисления"),
  ];
  // The status comes from the record, so the badge also works for a truncated snapshot.
  const { label, tone } = EVALUATION_STATUSES[record.status];
  return (
    <header>
      <Badge tone={tone}>{label}</Badge>
      <small>{facts.filter(Boolean).join(" · ")}</small>
    </header>
  );
}

function partOf(snapshot: FieldSnapshot, part: Part): unknown {
  // Both tabs then show the same remains of the snapshot.
  if (snapshot.truncated) return snapshot;
  // A missing AST becomes null because `JSON.stringify` returns undefined, not text, for
  // undefined.
  const { ast = null, ...result } = snapshot.evaluation;
  const { contextOverrides } = snapshot.source;
  return part === "ast" ? ast : { ...result, ...(contextOverrides && { contextOverrides }) };
}

/** Shows data as a tree or as JSON text. */
function Inspection({ data }: { data: unknown }) {
  const [isText, setText] = useState(false);
  const text = JSON.stringify(data, null, 2);
  return (
    <>
      <div className="zrv-devtools-fields-actions">
        <Button view="flat" size="sm" isPressed={isText} onClick={() => setText(!isText)}>
          JSON
        </Button>
        <CopyButton text={text} label="Копировать JSON" complaint="Could not copy field inspection data" />
      </div>
      {isText ? <pre>{text}</pre> : <DataTree data={data} unfolded="result" />}
    </>
  );
}
