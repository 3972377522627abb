/*
 * Builds the menu bar from the menus that features contribute. Names with at least one shown group
 * are rendered as inert button copies, whose measured widths decide how many menus stay in the
 * bar.
 */
import { Button, MenuBar, type MenuBarMenu } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { toMenuEntries } from "../../actions/toMenuEntries.ts";
import { isContributionShown, MENU_NAMES, type MenuName } from "../../Feature.ts";
import { useObserved } from "../../rendering/useObserved.ts";
import { frameStore } from "../FrameStore.ts";
import { joinGroups } from "./joinGroups.ts";
import { t } from "./messages.ts";
import { useFittingCount } from "./useFittingCount.ts";

const MORE_WIDTH = 56;

const groupsOf = (name: MenuName) => frameStore.contributions(({ menus }) => menus?.[name]);

/** The menu bar. In a narrow window, the last menus move into a "more" menu. */
export const MainMenu = observer(() => {
  const names = useObserved(() => MENU_NAMES.filter((name) => groupsOf(name).some(isContributionShown)), []);
  // `names` also tells the hook when to measure again, because the copies in the row change with
  // it.
  const { row, count } = useFittingCount(MORE_WIDTH, names);
  const menus = names.map(menuOf);
  // `splice` removes the menus from `count` on and returns them. With ten names and a count of 7,
  // three become submenus of "more"; with `Infinity`, nothing is removed.
  const rest = menus.splice(count).map(({ items, ...menu }) => ({ ...menu, options: items }));
  if (rest.length) menus.push({ itemKey: "more", label: t("more"), items: rest, attributes: { "data-menu": "more" } });
  return (
    <div className="zrv-main-menu">
      {/* Invisible copies of the menu buttons, for measuring their widths. */}
      <div ref={row} className="zrv-main-menu-sizes tessel-menu-bar" inert>
        {names.map((name) => (
          <Button key={name} view="flat">
            {t(name)}
          </Button>
        ))}
      </div>
      <MenuBar label={t("menu_bar")} menus={menus} />
    </div>
  );
});

function menuOf(name: MenuName): MenuBarMenu {
  return {
    itemKey: name,
    label: t(name),
    attributes: { "data-menu": name },
    // The groups are read when the function is called, not when the bar is rendered.
    items: () => toMenuEntries(joinGroups(groupsOf(name)), "Menu"),
  };
}
