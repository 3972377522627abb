/*
 * Combines the list of recorded evaluations, the details of the selected one and the sandbox. The
 * history belongs to the inspector and is observed here, while the filter and the selection are
 * local state. The filtered records are derived on each render and feed both the list and the
 * counter.
 */
import { Button } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { useState } from "react";
import { EvaluationDetails } from "./EvaluationDetails.tsx";
import { EvaluationList } from "./EvaluationList.tsx";
import type { FieldInspector, FieldRecord } from "./FieldInspector.ts";
import { findRecords, type RecordFilter } from "./findRecords.ts";
import { Sandbox } from "./Sandbox.tsx";
import "./FieldsView.css";

/** Shows the evaluations of the document's fields, and a sandbox for instructions. */
export const FieldsView = observer(({ inspector }: { inspector: FieldInspector }) => {
  // Switching unmounts the other side. The sandbox's input survives because the inspector holds
  // it, but its last result doesn't.
  const [isSandbox, setSandbox] = useState(false);
  // Holds the record itself and not its id, so the details stay open when the filter hides it or
  // newer records push it out of the history.
  const [selected, setSelected] = useState<FieldRecord>();
  const [filter, setFilter] = useState<RecordFilter>({ query: "", status: "all" });
  const { history } = inspector;
  const found = findRecords(history, filter);
  // The selection must be dropped separately, as it doesn't depend on the history.
  const clear = () => {
    inspector.clear();
    setSelected(undefined);
  };
  return (
    <div className="zrv-devtools-fields zrv-devtools-fill" data-own-keys>
      <header>
        <Button size="sm" isPressed={!isSandbox} onClick={() => setSandbox(false)}>
          Вычисления
        </Button>
        <Button size="sm" isPressed={isSandbox} onClick={() => setSandbox(true)}>
          Песочница
        </Button>
        <output>{`${found.length} / ${history.length}`}</output>
        <Button size="sm" iconLeft="delete" isDisabled={!history.length} onClick={clear}>
          Очистить
        </Button>
      </header>
      {isSandbox ? (
        <Sandbox inspector={inspector} />
      ) : (
        <div>
          <EvaluationList
            records={found}
            filter={filter}
            onFilter={setFilter}
            selected={selected}
            onSelect={setSelected}
          />
          {selected ? <EvaluationDetails record={selected} /> : <p>Выберите вычисление в списке</p>}
        </div>
      )}
    </div>
  );
});
