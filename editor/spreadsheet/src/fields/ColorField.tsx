import { Button, ColorPicker, ColorSwatch, PopoverButton } from "@zorvy/design-system";

interface Props {
  label: string;
  /** As CSS has it. */
  value: string | undefined;
  /** Offers to have none. */
  emptyLabel?: string;
  /** Gets six hexadecimal digits. */
  onChange(color: string | undefined): void;
  /** Only the colour is seen. */
  isSmall?: boolean;
  testId?: string;
}

/** A colour that opens the palette. */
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
