import { Button, ColorPicker, ColorSwatch, PopoverButton } from "@zorvy/design-system";

interface Props {
  label: string;
  /** As a CSS colour. */
  value: string | undefined;
  /** The label of the option for no colour. Without it, there is no such option. */
  emptyLabel?: string;
  /** The colour has six hexadecimal digits. */
  onChange(color: string | undefined): void;
  /** Whether only the colour is shown, without the label. */
  isSmall?: boolean;
  testId?: string;
}

/** A button that shows a colour and opens the palette. */
export function ColorField({ label, value, emptyLabel, onChange, isSmall, testId }: Props) {
  const isTransparent = value?.length === "#RRGGBBAA".length && value.endsWith("00");
  const color = isTransparent ? undefined : value?.slice(0, 7);
  return (
    <PopoverButton
      label={label}
      trigger={
        <Button view="flat" aria-label={label} title={isSmall ? label : undefined} testId={testId}>
          <ColorSwatch color={color} />
          {!isSmall && <span className="tessel-line">{label}</span>}
        </Button>
      }
    >
      {(close) => (
        <ColorPicker
          value={color}
          emptyLabel={emptyLabel}
          onChange={(chosen) => {
            close();
            onChange(chosen?.slice(1));
          }}
        />
      )}
    </PopoverButton>
  );
}
