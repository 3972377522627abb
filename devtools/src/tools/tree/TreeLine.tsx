import { Icon } from "@zorvy/design-system";
import { SHORT_ID_LENGTH, type TreeItem } from "./TreeItem.ts";

const KINDS = ["header", "footer", "documentnode", "section", "paragraph", "table", "text"];

/** In pixels. */
const INDENT = 10;

interface TreeLineProps {
  item: TreeItem;
  isSelected: boolean;
  /** `undefined` in a list of search results. */
  isExpanded: boolean | undefined;
  onSelect(): void;
  onToggle(): void;
}

export function TreeLine({ item, isSelected, isExpanded, onSelect, onToggle }: TreeLineProps) {
  const { typeName, text, unsupportedCount } = item;
  const childCount = item.children.length;
  const isInTree = isExpanded !== undefined;
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: The list has the focus, and the keys of its lines.
    <div
      role="treeitem"
      tabIndex={-1}
      className="zrv-devtools-tree-line"
      aria-level={item.depth + 1}
      aria-selected={isSelected}
      aria-expanded={childCount ? isExpanded : undefined}
      style={{ paddingLeft: isInTree ? item.depth * INDENT : undefined }}
      onPointerDown={(event) => event.preventDefault()}
      onClick={onSelect}
      onDoubleClick={onToggle}
    >
      {isInTree && (
        // biome-ignore lint/a11y: The left and the right arrow do the same.
        <i
          onClick={(event) => {
            event.stopPropagation();
            onToggle();
          }}
        >
          {childCount > 0 && <Icon name={isExpanded ? "chevronDown" : "chevronRight"} />}
        </i>
      )}
      <NodeTypeName name={typeName} />
      <small title={item.id}>{item.name ?? item.id.slice(-SHORT_ID_LENGTH)}</small>
      <span className="tessel-line">{text}</span>
      {childCount > 0 && <small>{childCount}</small>}
      {unsupportedCount > 0 && (
        <small data-tone="warning" title="Неподдерживаемые данные">
          <Icon name="warning" size="xs" />
          {unsupportedCount}
        </small>
      )}
    </div>
  );
}

/** The type of a node, in a colour for its kind. */
export function NodeTypeName({ name }: { name: string }) {
  return <b data-kind={KINDS.find((kind) => name.toLowerCase().includes(kind))}>{name}</b>;
}
