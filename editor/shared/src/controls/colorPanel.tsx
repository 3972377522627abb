import { ColorPicker } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";

interface ColorChoice {
  emptyLabel: string;
  /** The colour that is chosen now, which is observed. */
  current(): string | undefined;
  /** Gets nothing for `emptyLabel`. */
  choose(color: string | undefined): void;
}

/** Makes the panel of a `Submenu` in which a colour is chosen. */
export function colorPanel({ emptyLabel, current, choose }: ColorChoice) {
  return observer(({ close }: { close(): void }) => (
    <ColorPicker
      value={current()}
      emptyLabel={emptyLabel}
      onChange={(color) => {
        close();
        choose(color);
      }}
    />
  ));
}
