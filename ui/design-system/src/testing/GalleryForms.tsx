/*
 * Supplies the forms of the gallery: a modal dialog and a sidebar with two tabs, one for fields
 * and one for other components. Both edit the state in `gallery` directly, so a value changed in
 * one place also appears in the others that show it, including the toolbar. Each observer reads
 * the values it needs from `gallery.values` and passes setters to the controls. The style rows are
 * shared with the menus and the toolbar.
 */
import { observer } from "@zorvy/signals/react";
import { MultiSelect } from "../fields/Select.tsx";
import {
  Alert,
  Avatar,
  Badge,
  Button,
  Checkbox,
  ChevronButton,
  ColorSwatch,
  FieldRow,
  FontSizePicker,
  Link,
  type MenuEntries,
  ModalFrame,
  modalStore,
  NumberField,
  PageNumberLabel,
  RadioGroup,
  Select,
  SidebarPanel,
  Skeleton,
  SortableList,
  Spinner,
  Switch,
  Tabs,
  TextArea,
  TextField,
  Tooltip,
  TriggerCell,
  Typography,
} from "../index.ts";
import { gallery } from "./GalleryState.ts";
import { t } from "./galleryMessages.ts";

/**
 * Returns four rows, with the keys "normal", "h1", "h2" and "h3". These keys are also the values
 * of `style` and the entries of `statistics`, as the selects use the same rows. Menus take the
 * function itself, selects its result.
 */
export function styles(): MenuEntries {
  return [
    { itemKey: "normal", testId: "normal", label: t("normal") },
    ...[1, 2, 3].map((level) => ({ itemKey: `h${level}`, testId: `h${level}`, label: `${t("heading")} ${level}` })),
  ];
}

/**
 * `as const` keeps the keys and icon names as literal types; as plain strings they wouldn't fit
 * the icon names that the components accept. As a function, it looks up the labels when a
 * component renders.
 */
const sides = () =>
  [
    { itemKey: "left", label: t("left"), icon: "alignLeft" },
    { itemKey: "right", label: t("right"), icon: "alignRight" },
  ] as const;

export const GalleryDialog = observer(() => {
  // The fields write to `gallery` with each change they report, so the dialog holds no draft and
  // closing it with "cancel" doesn't restore earlier values.
  const { name, indent, size, style, side, keepsLines } = gallery.values;
  const apply = () => {
    // Records the values at the time of the click before the dialog closes. With the name "Intro"
    // and the indent 1.25, the entry is "apply Intro 1.25".
    gallery.commands.push(`apply ${name} ${indent}`);
    modalStore.closeModal();
  };
  // A name of more than 100 characters replaces the title, which shows how the frame copes with a
  // long one; at exactly 100 the normal title stays. `FontSizePicker` spreads its props after its
  // defaults, so even the explicit `undefined` for `width` takes effect and removes the toolbar
  // width of 60.
  return (
    <ModalFrame
      title={name.length > 100 ? name : t("paragraph")}
      buttons={[
        { text: t("cancel"), onClick: modalStore.closeModal },
        { text: t("apply"), view: "brand", testId: "apply", onClick: apply },
      ]}
    >
      <TextField testId="name" label={t("name")} value={name} onChange={gallery.setter("name")} />
      <FieldRow>
        <NumberField
          testId="indent"
          label={t("indent")}
          unit={t("cm")}
          min={0}
          max={10}
          step={0.25}
          value={indent}
          onChange={gallery.setter("indent")}
        />
        <Select
          testId="dialog-style"
          label={t("style")}
          items={styles()}
          selectedKey={style}
          onChange={gallery.setter("style")}
        />
      </FieldRow>
      <FontSizePicker
        testId="dialog-size"
        isLabelHidden={false}
        width={undefined}
        value={size}
        onChange={gallery.setter("size")}
      />
      <RadioGroup
        label={t("alignment")}
        view="row"
        items={sides()}
        selectedKey={side}
        onChange={gallery.setter("side")}
      />
      <Checkbox label={t("keep_lines")} isSelected={keepsLines} onChange={gallery.setter("keepsLines")} />
    </ModalFrame>
  );
});

export const GallerySidebar = observer(() => {
  const { tab } = gallery.values;
  // The keys are the possible values of `tab`.
  const tabs = [
    { itemKey: "fields", label: t("paragraph") },
    { itemKey: "marks", label: t("view") },
  ];
  // Any `tab` other than "fields" shows the second page. `Tabs` uses the selected key as the React
  // key of its panel, so a switch mounts the page anew and local state in the old page is lost.
  return (
    <SidebarPanel
      title={t("editing")}
      onClose={gallery.command("close")}
      footer={<Button view="brand">{t("apply")}</Button>}
    >
      <Tabs label={t("editing")} items={tabs} selectedKey={tab} onChange={gallery.setter("tab")}>
        {tab === "fields" ? <Fields /> : <Marks />}
      </Tabs>
    </SidebarPanel>
  );
});

/**
 * Declared after the sidebar that uses it, which works because the sidebar refers to it only when
 * it renders, after the module has been evaluated.
 */
const Fields = observer(() => {
  const { name, side, statistics, keepsLines } = gallery.values;
  // Shared by the three radio groups below, which therefore change together. Props written after
  // the spread win: the second group replaces `items` with copies that have no icon.
  const choice = { label: t("alignment"), items: sides(), selectedKey: side, onChange: gallery.setter("side") };
  // Shared by the checkboxes and switches. Some override `isSelected` with `false`, so they stay
  // unselected whatever `keepsLines` is, though they have the same setter.
  const flag = { label: t("keep_lines"), isSelected: keepsLines, onChange: gallery.setter("keepsLines") };
  // The first two text fields have constant values and no `onChange`, as they only display the
  // error and disabled states. The text area edits the same `name` as the dialog.
  return (
    <>
      <TextField label={t("name")} value="con" error={t("protected")} />
      <TextField label={t("name")} value={t("normal")} isDisabled />
      <TextArea
        testId="note"
        label={t("paragraph")}
        placeholder={t("heading")}
        description={t("advice")}
        value={name}
        onChange={gallery.setter("name")}
      />
      <MultiSelect
        testId="statistics"
        label={t("style")}
        placeholder={t("no_color")}
        items={styles()}
        selectedKeys={statistics}
        onChange={gallery.setter("statistics")}
      />
      <RadioGroup {...choice} view="segments" />
      <RadioGroup {...choice} view="segments" isLabelHidden items={sides().map(({ icon, ...side }) => side)} />
      <RadioGroup {...choice} />
      <Checkbox {...flag} />
      <Checkbox {...flag} isMixed />
      <Checkbox {...flag} isSelected={false} />
      <Checkbox {...flag} isDisabled />
      <Switch {...flag} />
      <Switch {...flag} isSelected={false} />
    </>
  );
});

const Cards = observer(() => {
  const { cards } = gallery.values;
  // `to` is applied after the card has been removed. Moving index 0 to 2 in A, B, C first gives B,
  // C and then B, C, A. `toSpliced` copies the array, so `cards[from]` still finds the moved card
  // and the stored array isn't mutated. Cards must be unique, as each is its own key. The test ids
  // follow the position, not the card.
  return (
    <SortableList
      label={t("style")}
      items={cards}
      keyOf={(card) => card}
      nameOf={(card) => card}
      onMove={(from, to) => gallery.set({ cards: cards.toSpliced(from, 1).toSpliced(to, 0, cards[from]!) })}
    >
      {(card, index) => (
        <Button view="flat" testId={`card-${index}`} onClick={gallery.command(card)}>
          {card}
        </Button>
      )}
    </SortableList>
  );
});

/**
 * Reads no gallery values itself and so needs no observer. `Cards` observes the order on its own,
 * so a move doesn't have to render the other samples again.
 */
function Marks() {
  return (
    <>
      <Cards />
      <Typography as="h3" typography="heading-lg">
        {t("heading")}
      </Typography>
      <Typography as="p" color="secondary">
        {t("advice")} <Link href="https://example.invalid">{t("open")}</Link>
      </Typography>
      <div className="row">
        {(["brand", "neutral", "contrast", "danger", "flat", "link"] as const).map((view) => (
          <Button key={view} view={view}>
            {t("apply")}
          </Button>
        ))}
        <Button isDisabled>{t("apply")}</Button>
        <Button size="lg" view="brand" iconLeft="add">
          {t("open")}
        </Button>
        <ChevronButton direction="bottom" label={t("open")} />
      </div>
      <div className="row">
        <Tooltip content={t("advice")}>
          <Badge tone="warning" icon="warning">
            {t("viewing")}
          </Badge>
        </Tooltip>
        <Avatar name={t("name")} isCompact monogram={{ color: "#1679B8", letters: "АК" }} />
        <ColorSwatch color="#FFFFCC" correctsBrightness />
        <ColorSwatch color={undefined} />
        <PageNumberLabel pageNumber={3} total={260} />
      </div>
      <TriggerCell label={t("protected")} description={t("advice")} startSlot={<Avatar name={t("name")} />} />
      <Spinner caption={t("export")} />
      <Skeleton />
      {(["info", "success", "danger"] as const).map((tone) => (
        <Alert key={tone} tone={tone} title={t("protected")} closable />
      ))}
    </>
  );
}
