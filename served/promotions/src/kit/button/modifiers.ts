/*
 * Defines wrappers that compare one property of a button with a fixed value and add a class name
 * such as "Button2_size_m" if they are equal. They have no `enhance` function, so `compose` can
 * merge them into a single component. The property is still passed on, because `BaseButton` uses
 * some of them itself. A value without a wrapper in the composition gets no class name.
 */
import { withBemMod } from "../bem/withBemMod.ts";

// Wrappers that add a modifier's class name to a button with the property. `Button` includes the common ones.

const withSize = (size: string) => withBemMod("Button2", { size });
export const withSizeS = withSize("s");
export const withSizeM = withSize("m");
export const withSizeL = withSize("l");
export const withSizeXL = withSize("xl");
export const withSizeXXL = withSize("xxl");

const withView = (view: string) => withBemMod("Button2", { view });
export const withViewAction = withView("action");
export const withViewBrand = withView("brand");
export const withViewClear = withView("clear");
/**
 * `Button` doesn't include this wrapper. There, the view "danger" only affects the attribute
 * `data-view`.
 */
export const withViewDanger = withView("danger");
export const withViewDefault = withView("default");
export const withViewLink = withView("link");
export const withViewPseudo = withView("pseudo");
export const withViewRaised = withView("raised");

/**
 * `BaseButton` uses the theme for `data-view` only if there is no view: the view "action" with the
 * theme "clear" gives "brand", not "flat".
 */
const withTheme = (theme: string) => withBemMod("Button2", { theme });
export const withThemeAction = withTheme("action");
export const withThemeClear = withTheme("clear");
export const withThemeLink = withTheme("link");
export const withThemeNormal = withTheme("normal");
export const withThemePseudo = withTheme("pseudo");
export const withThemeRaised = withTheme("raised");
export const withThemeWebSearch = withTheme("websearch");

const withPin = (pin: string) => withBemMod("Button2", { pin });
export const withPinBrickBrick = withPin("brick-brick");
export const withPinBrickCircle = withPin("brick-circle");
export const withPinBrickClear = withPin("brick-clear");
export const withPinBrickRound = withPin("brick-round");
export const withPinCircleBrick = withPin("circle-brick");
export const withPinCircleCircle = withPin("circle-circle");
export const withPinCircleClear = withPin("circle-clear");
export const withPinClearBrick = withPin("clear-brick");
export const withPinClearCircle = withPin("clear-circle");
export const withPinClearClear = withPin("clear-clear");
export const withPinClearRound = withPin("clear-round");
export const withPinRoundBrick = withPin("round-brick");
export const withPinRoundClear = withPin("round-clear");

export const withWidthAuto = withBemMod("Button2", { width: "auto" });
export const withWidthMax = withBemMod("Button2", { width: "max" });
/**
 * The value true adds "Button2_baseline", without a value at the end.
 */
export const withBaseline = withBemMod("Button2", { baseline: true });
/**
 * Since the property is passed on, the element also gets `type="submit"`.
 */
export const withTypeSubmit = withBemMod("Button2", { type: "submit" });
