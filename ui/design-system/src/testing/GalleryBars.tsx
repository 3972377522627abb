/*
 * Renders a header with menus and a toolbar, as samples of the design system's bars. The controls
 * share the state in `gallery`: the components read `gallery.values` while rendering and write
 * through `gallery.setter` and `gallery.set`, and plain actions go to `gallery.command`. Both
 * components are observers, so a changed value renders them again. `fileMenu` serves the menu bar
 * as well as a toolbar dropdown.
 */
import { observer } from "@zorvy/signals/react";
import {
  AppModeSelector,
  Badge,
  ColorButton,
  ColorPicker,
  DropdownMenu,
  FontPicker,
  FontSizePicker,
  MenuBar,
  type MenuEntries,
  modalStore,
  Select,
  SplitButton,
  Toolbar,
  ToolbarButton,
  ToolbarDivider,
  ZoomPicker,
} from "../index.ts";
import { GalleryDialog, styles } from "./GalleryForms.tsx";
import { gallery } from "./GalleryState.ts";
import { t } from "./galleryMessages.ts";

const FONTS = ["DejaVu Serif", "DejaVu Sans Mono", "DejaVu Sans", "Академия"];
// Starts at 4, the number of named fonts, so it adds "Font 4" to "Font 299" and the list has
// exactly 300 entries.
for (let number = FONTS.length; number < 300; number++) FONTS.push(`Font ${number}`);

/**
 * Creates a new dialog element for each call. It takes no arguments, so it can be used directly as
 * the action of a menu row.
 */
export const openDialog = () => modalStore.openModal(<GalleryDialog />);

/** Returns a menu with all kinds of rows. */
export function fileMenu(): MenuEntries {
  // Counts the calls. The bars pass this function itself instead of its result, so the count shows
  // how often the menus ask for their rows.
  gallery.menuBuilds++;
  // Read for each build, so the rows reflect the state at that moment: with `canSave` false, for
  // example, the "save" row is disabled.
  const { canSave, isBold, mode, color } = gallery.values;
  // One key serves as row key, test id and command name, so a test that clicks the row "saveAs"
  // can expect the command "saveAs".
  const command = (key: string) => ({ itemKey: key, testId: key, onAction: gallery.command(key) });
  return [
    { ...command("open"), label: t("open"), icon: "open", shortcut: "Ctrl+O" },
    { ...command("save"), label: t("save"), icon: "save", shortcut: "Ctrl+S", isDisabled: !canSave },
    { ...command("saveAs"), label: t("save_as"), shortcut: "Ctrl+Shift+S" },
    { ...command("export"), label: t("export"), icon: "exportPdf", midSlot: <Badge>PDF</Badge> },
    {
      itemKey: "format",
      items: [
        { ...command("bold"), label: t("bold"), icon: "bold", isChecked: isBold },
        {
          itemKey: "mode",
          testId: "mode",
          label: t("view"),
          options: [
            { ...command("edit"), label: t("editing"), isSelected: mode === "edit" },
            { ...command("view"), label: t("viewing"), isSelected: mode === "view" },
          ],
        },
        {
          itemKey: "color",
          testId: "color",
          label: t("color"),
          icon: "textColor",
          // The menu supplies `close`, because a row with a panel has to end the interaction
          // itself once a color is chosen.
          panel: (close) => (
            <ColorPicker
              value={color}
              onChange={(color) => {
                // The `color` in this callback is the chosen one and hides the outer `color`,
                // which was read when the menu was built.
                close();
                gallery.set({ color });
              }}
            />
          ),
        },
      ],
    },
    { itemKey: "dialog", testId: "dialog", label: `${t("paragraph")}…`, onAction: openDialog },
  ];
}

/**
 * The file menu and the view menu receive functions, so their rows are built on request and not
 * with each render of the header.
 */
export const GalleryHeader = observer(() => (
  <header className="bar">
    <MenuBar
      label={t("file")}
      menus={[
        { itemKey: "file", testId: "file-menu", label: t("file"), items: fileMenu },
        { itemKey: "view", testId: "view-menu", label: t("view"), items: styles },
      ]}
    />
    <AppModeSelector
      appMode={gallery.values.mode}
      onChange={gallery.setter("mode")}
      items={[
        { key: "edit", appMode: "edit", icon: "edit", label: t("editing"), description: t("advice") },
        { key: "view", appMode: "view", icon: "view", label: t("viewing") },
      ]}
    />
  </header>
));

export const GalleryToolbar = observer(() => {
  // Destructured inside the observer, so that a change to one of these values renders the toolbar
  // again and the controls, which get their values as props, follow.
  const { isBold, style, font, size, zoom, color } = gallery.values;
  // The zoom limits are factors: 0.5 and 2 become 50 and 200 percent, which hides the presets 300
  // and 400. The first two fonts are also listed as used, so they appear twice in the list until
  // text is typed; `FontPicker` gives the upper rows the prefix "used:" to keep the keys distinct.
  return (
    <Toolbar className="bar" label={t("editing")}>
      <ToolbarButton testId="toolbar-open" icon="open" label={t("open")} onClick={gallery.command("open")} />
      <ToolbarButton testId="toolbar-disabled" icon="save" label={t("save")} isDisabled />
      <ToolbarButton
        testId="toolbar-bold"
        icon="bold"
        label={t("bold")}
        hotkey="Ctrl+B"
        isPressed={isBold}
        onClick={() => gallery.set({ isBold: !isBold })}
      />
      <ToolbarDivider />
      <FontPicker
        testId="font"
        value={font}
        fonts={() => FONTS}
        usedFonts={() => FONTS.slice(0, 2)}
        onChange={gallery.setter("font")}
      />
      <FontSizePicker testId="size" value={size} onChange={gallery.setter("size")} />
      <Select
        testId="style"
        label={t("style")}
        isLabelHidden
        width={112}
        items={styles()}
        selectedKey={style}
        onChange={gallery.setter("style")}
      />
      <ToolbarDivider />
      <ColorButton
        testId="text-color"
        icon="textColor"
        label={t("color")}
        emptyLabel={t("no_color")}
        initialColor="#C62D25"
        value={color}
        onChange={gallery.setter("color")}
      />
      <SplitButton
        testId="list"
        icon="bulletList"
        label={t("style")}
        items={styles}
        onClick={gallery.command("list")}
      />
      <DropdownMenu
        trigger={<ToolbarButton testId="dropdown" icon="alignLeft" label={t("file")} hasChevron />}
        items={fileMenu}
      />
      <ToolbarDivider />
      <ZoomPicker
        testId="zoom"
        zoom={zoom}
        min={0.5}
        max={2}
        onChange={gallery.setter("zoom")}
        onFit={gallery.command("fit")}
      />
    </Toolbar>
  );
});
