/*
 * Builds the component for the function search from help data that has already been loaded. Typed
 * text goes to `searchFunctions`, unavailable functions are dropped, and choosing an item runs
 * `insertFunction` through the action table.
 */
import { SearchList } from "@zorvy/design-system";
import { actionTable } from "@zorvy/editor-shared";
import { type loadFunctionHelp, localFunctionName } from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";
import { isFunctionAvailable } from "../outside/isFunctionAvailable.ts";
import { insertFunction } from "./functionMenu.ts";
import { t } from "./messages.ts";

type Help = Awaited<ReturnType<typeof loadFunctionHelp>>;

/** Creates the searchable list of all functions, which are found by name and description. */
export function createFunctionList({ searchFunctions, getFunctionHelp }: Help) {
  const locale = getLocale();
  const find = (typed: string) =>
    searchFunctions(typed, locale)
      .filter(isFunctionAvailable)
      .map((name) => ({
        itemKey: name,
        label: localFunctionName(name, locale),
        // Passes the catalogue name, not the translated label, because `insertFunctionCall`
        // translates it itself.
        onAction: () => actionTable.run(insertFunction, "Menu", name),
      }));
  // The component closes over the help, so it needs nothing but `close` as a property.
  return ({ close }: { close(): void }) => (
    <SearchList
      label={t("find_function")}
      testId="find-function"
      items={find}
      explain={({ label }) => getFunctionHelp(label as string, locale)?.shortDescription}
      close={close}
    />
  );
}
