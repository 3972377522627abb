/** The value of a style variable, for what draws on a canvas. Reading it computes styles: keep the answer. */
export function getThemeVariable(name: string, fallback: string, themeSelector = ".Tessel-Theme"): string {
  const theme = document.querySelector(themeSelector);
  return (theme && getComputedStyle(theme).getPropertyValue(name).trim()) || fallback;
}
