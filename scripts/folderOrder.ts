/** The workspace's packages from the ground up: each may import only from those above it here. */
export const PACKAGES = [
  "packages/utils",
  "packages/signals",
  "packages/constants",
  "packages/i18n",
  "packages/ooxmlTransformer",
  "packages/xsd-types",
  "packages/core-contracts",
  "packages/ranges",
  "packages/formulas",
  "packages/workbook",
  "packages/instructions",
  "packages/sheet-operations",
  "packages/calculation",
  "packages/graphics",
  "packages/zizove",
  "packages/mapper",
  "packages/core",
  "packages/grid",
  "packages/desktop-ipc",
  "packages/desktop-shell",
  "packages/updater",
  "packages/desktop",
  "src/conversion",
  "src/printing",
  "src/updater",
  "src/main",
  "ui/design-system",
  "editor/shared",
  "editor/document",
  "editor/spreadsheet",
  // Local files never need these, so pages import them on demand only.
  "packages/egwalker",
  "packages/sdrf",
  "packages/session-client",
  "editor/document-crdt",
  "editor/session",
  "services-menu",
  "promotions",
  "devtools",
  "renderer/landing_window",
  "renderer/print_window",
  "renderer/document_window",
  "renderer/spreadsheet_window",
];

export const FIRST_ON_DEMAND = PACKAGES.indexOf("packages/egwalker");

/**
 * The folders inside a package, from the ground up in the same way. An entry names a folder or a module, a deeper one
 * by its path; the longest that fits a module gives its place. "tools/*" stands for all that "tools" holds and no entry
 * names, and none of it may know the rest. Modules beside the folders that no entry names stand above all others.
 */
export const FOLDERS: Record<string, string> = {
  "packages/utils/src": `
    errors < result < numbers < colors < text < objects < containers < graphs < ids < orderKeys < timers < tasks < xml
    < versions < files < dialogs < platform < browser`,

  "packages/signals/src":
    "scopes < state < collections < lifetimes < services < inspecting < tracing < measuring < logging < events < react",

  "packages/i18n/src": "locale.ts < formatDate.ts < createMessages.ts < react",

  "packages/core-contracts/src": "archive < fileStructure < newPackage",

  "packages/formulas/src": "formats < syntax < typed < functions < references < language < editing < tokens < help",

  "packages/workbook/src": "nodes < strings < cells < package",

  "packages/instructions/src": "formulas < executors < rebasing < document < history",

  "packages/calculation/src": "values < formula < engine < functions < worker",

  "packages/graphics/src": "fonts < text < drawing < pictures < pdf",

  "packages/zizove/src": "common < elements < model < ranges < visitor < chunk < transforms",

  "packages/core/src": "painting < pdf < screen",

  "packages/grid/src": "geometry < headers < scene < overlays < text < charts < borders < drawings < cells < pages",

  "packages/desktop-shell/src": "events < system < dialogs < ports < bridge < engine < page < window < app < worker",

  "editor/document/src": `
    FileStore.ts < instructions < places < editing < view < selection < lists < typing < formatting < paragraphs
    < styles < rulers < outline < fields < tables < tracking < pageSetup < headers < comments < search < page < spelling
    < links < review < pictures < clipboard < desktop < diagnostics`,

  "editor/spreadsheet/src": `
    editing < outside < dialogs < sheets < pivotTables < grid < selection < ranges < cellEditor < totals < names < view
    < links < protection < calculation < collaborators < formatting < sorting < filters < cellErrors < drawings < charts
    < conditionalFormats < printing < comments < desktop < pictures < clipboard < gestures < valueLists < refusals
    < hoverCard < filling < sheet < search < cells < importRanges < aiCells < formulaServer`,

  "services-menu/src": "addresses < settings < counter < feedback < banner < onboardings < menu",

  "promotions/src": "services < records < userData < content < kit < formats < renderer < errors < queue",

  // A tool knows what all of them stand on, but only two of the others.
  "devtools/src": `
    diagnostics < settings < host < windows < tasks < values < files < tools/tree < tools/desktop < tools/* < start
    < pages/served < pages`,

  "renderer/landing_window": "landingApi.ts < messages.ts < files < HubStore.ts < dialogs < recent < account < sidebar",
};

/** Packages whose model and its readers know each other's types; only what runs there has to keep the order. */
export const FREE_TYPES = ["packages/zizove"];

/** Packages that don't keep these rules yet. */
export const UNSETTLED = new Set([
  "packages/ooxmlTransformer",

  "packages/xsd-types",

  "packages/core-contracts",

  "packages/ranges",

  "packages/formulas",

  "packages/workbook",

  "packages/instructions",

  "packages/sheet-operations",

  "packages/calculation",

  "packages/graphics",

  "packages/zizove",

  "packages/mapper",

  "packages/core",

  "packages/grid",

  "packages/desktop-ipc",

  "packages/desktop-shell",

  "packages/updater",

  "packages/desktop",

  "src/conversion",

  "src/printing",

  "src/updater",

  "src/main",

  "ui/design-system",

  "editor/shared",

  "editor/document",

  "editor/spreadsheet",

  "packages/egwalker",

  "packages/sdrf",

  "packages/session-client",

  "editor/document-crdt",

  "editor/session",
]);
