/*
 * Draws nested data as collapsible lists by mutual recursion: `DataTree` lists the entries of one
 * level, and `Branch` draws another `DataTree` for a nested object while it is open. A closed
 * branch shows only a preview of limited depth, so a deep or circular value is walked one level at
 * a time.
 */
import { Icon } from "@zorvy/design-system";
import { useState } from "react";
import { previewInline } from "./preview.ts";
import "./DataTree.css";

/** The depth of the preview for a collapsed line. */
const PREVIEW_DEPTH = 3;

/** Shows JSON data as a tree. `unfolded` is the name of a member that is expanded at first. */
export function DataTree({ data, unfolded }: { data: unknown; unfolded?: string }) {
  // A primitive, null or an object without entries has nothing to list, so it becomes one line of
  // text.
  if (!isBranch(data)) return <code>{previewInline(data)}</code>;
  return (
    <ul className="zrv-devtools-data">
      {Object.entries(data).map(([name, value]) => (
        <li key={name}>
          {isBranch(value) ? (
            <Branch name={name} data={value} isUnfolded={name === unfolded} />
          ) : (
            <>
              <b>{name}</b> {typeof value === "string" ? JSON.stringify(value) : previewInline(value)}
            </>
          )}
        </li>
      ))}
    </ul>
  );
}

function Branch({ name, data, isUnfolded }: { name: string; data: object; isUnfolded: boolean }) {
  const [isOpen, setOpen] = useState(isUnfolded);
  return (
    <details open={isOpen} onToggle={({ currentTarget }) => setOpen(currentTarget.open)}>
      <summary>
        <Icon name={isOpen ? "chevronDown" : "chevronRight"} size="xs" />
        <span className="tessel-line">
          <b>{name}</b> {!isOpen && previewInline(data, PREVIEW_DEPTH)}
        </span>
      </summary>
      {isOpen && <DataTree data={data} />}
    </details>
  );
}

/**
 * `Object.keys` sees only own enumerable members, so a plain `Map` or `Date` counts as a leaf,
 * just as `{}` and `[]` do.
 */
function isBranch(value: unknown): value is object {
  return typeof value === "object" && value !== null && Object.keys(value).length > 0;
}
