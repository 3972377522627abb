/*
 * Shows the filter fields and the list of evaluations that match. It keeps no state: changes of
 * the filter and the selection go to the parent, which passes back the new filter, records and
 * selected record. The list is virtual because the history can hold thousands of records.
 */
import { Icon, Select, VirtualList } from "@zorvy/design-system";
import { FieldLexer } from "@zorvy/zizove";
import { SearchField } from "../../windows/SearchField.tsx";
import type { FieldRecord } from "./FieldInspector.ts";
import type { RecordFilter } from "./findRecords.ts";
import { EVALUATION_STATUSES, formatRecordTime } from "./outcomes.ts";

/**
 * The statuses come from the same table as the badges, so a new status there also appears in the
 * filter. "all" is an extra key that no record has as its status.
 */
const STATUSES = [
  { itemKey: "all", label: "Все" },
  ...Object.entries(EVALUATION_STATUSES).map(([itemKey, { label }]) => ({ itemKey, label })),
];

interface EvaluationListProps {
  records: readonly FieldRecord[];
  filter: RecordFilter;
  onFilter(filter: RecordFilter): void;
  selected: FieldRecord | undefined;
  onSelect(record: FieldRecord): void;
}

/**
 * Each filter field copies the whole filter and replaces its own part, so typing a query keeps the
 * chosen status. The selected line is found by object identity; if the filter hides that record,
 * no line is marked.
 */
export function EvaluationList({ records, filter, onFilter, selected, onSelect }: EvaluationListProps) {
  return (
    <search>
      <div className="zrv-devtools-fields-filter">
        <SearchField
          label="Поиск вычисления"
          placeholder="инструкция или id поля…"
          value={filter.query}
          onChange={(query) => onFilter({ ...filter, query })}
        />
        <Select
          label="Результат"
          isLabelHidden
          items={STATUSES}
          selectedKey={filter.status}
          onChange={(status) => onFilter({ ...filter, status })}
        />
      </div>
      {records.length ? (
        <VirtualList
          label="Вычисления"
          items={records}
          keyOf={({ id }) => `${id}`}
          usualHeight={24}
          gap={0}
          currentKey={selected && `${selected.id}`}
        >
          {(record) => (
            <EvaluationLine record={record} isSelected={record === selected} onSelect={() => onSelect(record)} />
          )}
        </VirtualList>
      ) : (
        <p>Вычислений нет</p>
      )}
    </search>
  );
}

interface EvaluationLineProps {
  record: FieldRecord;
  isSelected: boolean;
  onSelect(): void;
}

function EvaluationLine({ record, isSelected, onSelect }: EvaluationLineProps) {
  const { id, instruction, fieldId = "Без поля", status } = record;
  // Only the first token is read, to set the field's name apart. For "page \* roman" it ends at
  // offset 4, so the line shows "PAGE" in bold and then "\* roman".
  const keyword = new FieldLexer(instruction).next();
  // The tone also serves as the icon's name, so each tone in the table must be a valid icon name.
  const { label, tone } = EVALUATION_STATUSES[status];
  return (
    <button
      type="button"
      className="zrv-devtools-fields-line"
      aria-label={`Открыть вычисление ${id}`}
      aria-pressed={isSelected}
      title={`${instruction} · ${fieldId} · ${formatRecordTime(record)}`}
      onClick={onSelect}
    >
      <b className="tessel-line">{keyword.value.toUpperCase()}</b>
      <span className="tessel-line">{instruction.slice(keyword.end.offset).trimStart()}</span>
      <i data-tone={tone} title={label}>
        <Icon name={tone} size="xs" />
      </i>
    </button>
  );
}
