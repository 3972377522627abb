/*
 * Registers the spellchecking tab through `tabPlugin`, and creates its element only when `render`
 * is called.
 */
import { tabPlugin } from "../../windows/mainWindowPlugin.tsx";
import { SpellcheckingTab } from "./SpellcheckingTab.tsx";

export const spellcheckingPlugin = tabPlugin({
  id: "quarvel.spellchecking",
  tab: "quarvel.spellchecking",
  title: "Spellchecking",
  description: "Слова, которых не знает проверка правописания, и варианты замены.",
  order: 60,
  render: () => <SpellcheckingTab />,
});
