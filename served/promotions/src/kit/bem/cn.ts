import { blockClass } from "../blockClass.ts";

type Modifiers = Readonly<Record<string, string | boolean | undefined>>;
type Mix = readonly (string | undefined)[];

/**
 * Returns a function that creates the class names of a block and its elements:
 *
 *     const cnButton = cn("Button2");
 *     cnButton({ checked: true }, ["mine"]); // "Button2 Button2_checked mine"
 *     cnButton("Icon", { side: "left" }); // "Button2-Icon Button2-Icon_side_left"
 */
export function cn(block: string) {
  return (first?: string | Modifiers | null, second?: Modifiers | Mix | null, third?: Mix): string => {
    const isElement = typeof first === "string";
    const modifiers = isElement ? (isMix(second) ? {} : second) : first;
    const mix = isMix(second) ? second : third;
    return blockClass(isElement ? `${block}-${first}` : block, modifiers ?? {}, mix?.filter(Boolean).join(" "));
  };
}

function isMix(value: Modifiers | Mix | null | undefined): value is Mix {
  return Array.isArray(value);
}
