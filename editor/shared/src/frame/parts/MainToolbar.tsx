/*
 * Renders the contributed toolbar groups in one row and repeats those that don't fit in a popover.
 * The groups are sorted by how stable their place should be, filtered to the shown ones and then
 * measured by `useFittingCount`. Its count splits the list: groups from that index on become inert
 * in the row and usable under "more".
 */
import { Popover, Toolbar, ToolbarButton, ToolbarDivider } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { memo, type ReactNode, useMemo, useState, useSyncExternalStore } from "react";
import { ActionButton } from "../../controls/ActionButton.tsx";
import { SubmenuButton } from "../../controls/SubmenuButton.tsx";
import { isContributionShown, type ToolbarGroup } from "../../Feature.ts";
import { useObserved } from "../../rendering/useObserved.ts";
import { frameStore } from "../FrameStore.ts";
import { OptionalUi } from "../OptionalUi.ts";
import { t } from "./messages.ts";
import { useFittingCount } from "./useFittingCount.ts";

const MORE_WIDTH = 32;
/** From this width on, rarely needed buttons are at their regular position. */
const ROOM_FOR_ALL = "(width >= 1800px)";

/**
 * The toolbar. Groups that don't fit move into a "more" menu. Groups that appear depending on the selection come last,
 * so that the others don't move under the pointer when the caret enters a table.
 */
export const MainToolbar = observer(() => {
  // Read once per mount, so that `all` keeps its identity and its indexes can serve as keys.
  const all = useMemo(() => frameStore.contributions(({ toolbar }) => toolbar), []);
  const isRoomy = useMediaQuery(ROOM_FOR_ALL);
  const groups = useObserved(() => inPlace(all, isRoomy).filter(isContributionShown), [all, isRoomy]);
  const { row, count } = useFittingCount(MORE_WIDTH, groups);
  // The key is the index in `all`, not the position on the screen, so a group keeps its key when
  // others appear or the sorting changes. The first group of a list never gets a divider.
  const render = (group: ToolbarGroup, index: number, shown: ToolbarGroup[], isLeftOut: boolean) => (
    <div key={all.indexOf(group)} className="zrv-toolbar-group" inert={isLeftOut}>
      {index > 0 && group.order !== shown[index - 1]!.order && <ToolbarDivider />}
      <Controls group={group} />
    </div>
  );
  return (
    <Toolbar label={t("toolbar")}>
      <div ref={row} className="zrv-toolbar-groups">
        {groups.map((group, index) => render(group, index, groups, index >= count))}
      </div>
      {count < groups.length && (
        <More>{groups.slice(count).map((group, index, rest) => render(group, index, rest, false))}</More>
      )}
    </Toolbar>
  );
});

function inPlace(groups: readonly ToolbarGroup[], isRoomy: boolean): ToolbarGroup[] {
  // With the turns 2, 1 and 0, the groups rare, conditional, plain become plain, conditional, rare
  // in a narrow window. In a roomy one, rare counts as 0 and stays before plain. `toSorted` keeps
  // the contributed order within a turn and leaves the memoized list unchanged.
  const turnOf = ({ isShown, isRarelyNeeded }: ToolbarGroup) => (isShown ? 1 : isRarelyNeeded && !isRoomy ? 2 : 0);
  return groups.toSorted((a, b) => turnOf(a) - turnOf(b));
}

function useMediaQuery(query: string): boolean {
  // Memoized because `useSyncExternalStore` subscribes again whenever it gets another `subscribe`
  // function.
  const [subscribe, matches] = useMemo(() => {
    const list = matchMedia(query);
    const subscribe = (listener: () => void) => {
      list.addEventListener("change", listener);
      return () => list.removeEventListener("change", listener);
    };
    return [subscribe, () => list.matches] as const;
  }, [query]);
  return useSyncExternalStore(subscribe, matches);
}

/**
 * A second toolbar with the groups that don't fit. Like the first one, it takes the focus only when opened by keyboard.
 */
function More({ children }: { children: ReactNode }) {
  // `takesFocus` comes from the click's `detail`, which is 0 when the button is pressed by
  // keyboard and at least 1 for a mouse click.
  const [opened, setOpened] = useState<{ anchor: Element; takesFocus: boolean }>();
  return (
    <>
      <ToolbarButton
        className="zrv-toolbar-more"
        icon="more"
        label={t("more")}
        aria-haspopup="dialog"
        aria-expanded={!!opened}
        data-menu="moreTools"
        onClick={({ currentTarget: anchor, detail }) => setOpened(opened ? undefined : { anchor, takesFocus: !detail })}
      />
      {opened && (
        <Popover
          {...opened}
          isOpen
          onOpenChange={() => setOpened(undefined)}
          label={t("more")}
          placement="bottom-end"
          className="zrv-toolbar-rest"
        >
          <Toolbar label={t("more")}>{children}</Toolbar>
        </Popover>
      )}
    </>
  );
}

const Controls = memo(({ group }: { group: ToolbarGroup }) =>
  group.entries.map((entry, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: The list never changes.
    <OptionalUi key={index} name="toolbar">
      <Control entry={entry} />
    </OptionalUi>
  )),
);

function Control({ entry }: { entry: ToolbarGroup["entries"][number] }) {
  // `run` is checked before `label`, because an action can have both. An entry with neither is
  // rendered as a component.
  if ("run" in entry) return <ActionButton action={entry} />;
  if ("label" in entry) return <SubmenuButton submenu={entry} />;
  // JSX takes a lowercase tag for an HTML element, so the component needs a capitalized name.
  const Own = entry;
  return <Own />;
}
