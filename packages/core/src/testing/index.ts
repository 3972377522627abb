/** What checks of other packages hold pages against. */

export { readShownText } from "./readShownText.ts";
