/*
 * Shows the lines of a `DocumentTreeStore` in a virtual list, beside a search field and the
 * details of the selected node. Clicks and keys only change the store, whose observables then
 * rerender the view. Search results replace the tree in the same list, and expanding is disabled
 * meanwhile.
 */
import { VirtualList } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { clamp } from "@zorvy/utils";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { SearchField } from "../../windows/SearchField.tsx";
import type { DocumentTreeStore } from "./DocumentTreeStore.ts";
import { ItemDetails } from "./ItemDetails.tsx";
import type { NodeHighlight } from "./NodeHighlight.ts";
import { Splitter } from "./Splitter.tsx";
import { TreeLine } from "./TreeLine.tsx";
import "./DocumentTree.css";

interface DocumentTreeProps {
  tree: DocumentTreeStore;
  highlight: NodeHighlight;
}

/** Shows the document's model as a tree, and the details of the selected node. It updates when the document changes. */
export const DocumentTree = observer(({ tree, highlight }: DocumentTreeProps) => {
  // `follow` fills the tree at once, and its cleanup also aborts a running search.
  useEffect(() => tree.follow(), [tree]);
  const list = useRef<HTMLDivElement>(null);
  const [detailsWidth, setDetailsWidth] = useState<number>();
  const { shown, selected, found } = tree;
  if (!tree.isLoaded) return <p>Документ ещё не загружен</p>;

  const takeKey = (event: KeyboardEvent) => {
    // This is -1 if the selected node isn't listed, for instance below a collapsed ancestor.
    // ArrowDown then selects the first line, as -1 + 1 is 0.
    const index = shown.findIndex(({ path }) => path === selected?.path);
    const step = { ArrowDown: 1, ArrowUp: -1, PageDown: 20, PageUp: -20 }[event.key];
    const item = shown[index];
    // Clamping keeps the selection in the list: with 50 lines, PageDown at index 45 gives 65,
    // which becomes 49.
    if (step) tree.selected = shown[clamp(index + step, 0, shown.length - 1)];
    else if (item && !found && event.key === "ArrowRight" && !tree.isExpanded(item)) tree.toggle(item);
    else if (item?.parent && !found && event.key === "ArrowLeft") {
      // The first ArrowLeft collapses an expanded node, and the next one moves to its parent. The
      // root has no parent and is always expanded, so it never gets here.
      if (tree.isExpanded(item)) tree.toggle(item);
      else tree.selected = item.parent;
    } else return;
    // Reached only if a key was used. Others return above and keep their usual effect.
    event.preventDefault();
    event.stopPropagation();
  };
  // Until the splitter sets a width, no inline columns are given. The list's `key` differs between
  // tree and results, so that switching mounts a new list instead of reusing the old one's state.
  return (
    <div
      className="zrv-devtools-tree zrv-devtools-fill"
      style={{ gridTemplateColumns: detailsWidth && `minmax(200px, 1fr) auto ${detailsWidth}px` }}
    >
      <search>
        <TreeSearch tree={tree} />
        {shown.length ? (
          <div ref={list} role="tree" aria-label="Дерево документа" tabIndex={0} onKeyDown={takeKey}>
            <VirtualList
              key={found ? "found" : "tree"}
              label="Дерево документа"
              items={shown}
              keyOf={({ path }) => path}
              usualHeight={24}
              gap={0}
              currentKey={selected?.path}
            >
              {(item) => (
                <TreeLine
                  item={item}
                  isSelected={item.path === selected?.path}
                  isExpanded={found ? undefined : tree.isExpanded(item)}
                  onSelect={() => {
                    tree.selected = item;
                    // Keys are handled by the container, so it takes the focus for the arrows to
                    // work after a click.
                    list.current!.focus();
                  }}
                  onToggle={() => tree.toggle(item)}
                />
              )}
            </VirtualList>
          </div>
        ) : (
          <p>{found?.isComplete && "Ничего не найдено"}</p>
        )}
      </search>
      <Splitter label="Ширина свойств" width={detailsWidth} onResize={setDetailsWidth} />
      {selected && (
        <ItemDetails
          item={selected}
          tree={tree}
          isMarked={highlight.nodes.some((node) => node === selected.subject)}
          onMark={(node) => highlight.toggle(node)}
        />
      )}
    </div>
  );
});

/** A separate component, so that typing doesn't rerender the tree. */
const TreeSearch = observer(({ tree }: Pick<DocumentTreeProps, "tree">) => {
  const { found, query } = tree;
  // The count ends with "…" while the search is still running, since more results may follow. Each
  // edit calls `search`, which aborts the previous search.
  return (
    <SearchField
      label="Поиск по дереву"
      placeholder="текст, тип или id…"
      endSlot={found && <output>{found.isComplete ? found.count : `${found.count}…`}</output>}
      value={query}
      onChange={(text) => tree.search(text)}
    />
  );
});
