/*
 * Paints the button of a drop-down list at the place that the text layout has reserved, or nothing
 * if it reserved none.
 */
import type { DrawingContext } from "@zorvy/graphics";
import { readableTextColor } from "@zorvy/utils";
import { gridColors } from "../scene/gridColors.ts";
import type { PlacedText } from "./placeText.ts";

const [WIDTH, HEIGHT, RADIUS] = [6, 4, 3];

/** Paints the button that opens a drop-down list. On a chip, it is only an arrow. */
export function paintListButton(context: DrawingContext, { listButton, chip }: PlacedText): void {
  if (!listButton) return;
  const { x, y, width, height } = listButton;
  if (!chip) {
    context.fillStyle = gridColors.LIST_BUTTON_COLOR;
    context.beginPath();
    context.roundRect(x, y, width, height, RADIUS);
    context.fill();
  }
  // Centres the arrow: in a button 16 wide, it starts (16 - 6) / 2 = 5 from the left.
  const [left, top] = [x + (width - WIDTH) / 2, y + (height - HEIGHT) / 2];
  // On a chip whose readable text colour isn't black, the arrow takes that colour to stay visible.
  const isDark = chip && readableTextColor(chip.color) !== "#000000";
  context.fillStyle = isDark ? readableTextColor(chip.color) : gridColors.LIST_CHEVRON_COLOR;
  context.beginPath();
  context.moveTo(left, top);
  context.lineTo(left + WIDTH, top);
  context.lineTo(left + WIDTH / 2, top + HEIGHT);
  context.closePath();
  context.fill();
}
