import { Button, IconButton } from "@zorvy/design-system";
import { ModelTreeNode } from "@zorvy/zizove";
import type { DocumentTreeStore } from "./DocumentTreeStore.ts";
import type { TreeItem } from "./TreeItem.ts";
import { NodeTypeName } from "./TreeLine.tsx";

const MAX_TEXT_LENGTH = 20_000;

interface ItemDetailsProps {
  item: TreeItem;
  tree: DocumentTreeStore;
  /** Whether the node is highlighted in the document. */
  isMarked: boolean;
  onMark(node: ModelTreeNode): void;
}

/** Shows the members of a node. They aren't observed, as the tree rerenders with each change of the document. */
export function ItemDetails({ item, tree, isMarked, onMark }: ItemDetailsProps) {
  const node = item.subject instanceof ModelTreeNode ? item.subject : undefined;
  return (
    <section aria-label="Свойства">
      <header>
        <NodeTypeName name={item.typeName} />
        <small className="tessel-line">{item.id}</small>
        <IconButton
          icon="view"
          size="sm"
          label="Показать в документе"
          isPressed={isMarked}
          isDisabled={!node}
          onClick={() => node && onMark(node)}
        />
        <Button view="flat" size="sm" onClick={() => print(item)}>
          В консоль
        </Button>
      </header>
      <Data item={item} tree={tree} />
    </section>
  );
}

/** Logs the node's tree as text, and the node itself. */
function print({ typeName, subject }: TreeItem): void {
  if (subject instanceof ModelTreeNode) subject.print();
  console.log(typeName, subject);
}

function Data({ item, tree }: Pick<ItemDetailsProps, "item" | "tree">) {
  const text = JSON.stringify(item.data, null, 2);
  const shown = text.length > MAX_TEXT_LENGTH ? `${text.slice(0, MAX_TEXT_LENGTH)}…` : text;
  return (
    <pre>
      {shown.split(/"(\w[^"\\]*)"(?!:)/).map((piece, index) => {
        if (index % 2 === 0) return piece;
        if (piece === item.id || !tree.hasNode(piece)) return `"${piece}"`;
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: The pieces of a text have nothing else.
          <button key={index} type="button" onClick={() => tree.navigateTo(piece)}>
            {piece}
          </button>
        );
      })}
    </pre>
  );
}
