/**
 * The packages of the desktop application from the lowest to the highest. Each may only import packages above it in
 * this list.
 */
const APPLICATION = [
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
  "packages/files",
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
  "devtools",
];

/**
 * The packages that only pages on a server load, in the same order. They depend on the application, which never imports
 * them.
 */
const SERVED = [
  "served/egwalker",
  "served/shared-workbook",
  "served/sdrf",
  "served/session-client",
  "served/document-crdt",
  "served/session",
  "served/services-menu",
  "served/promotions",
  "served/devtools",
];

/** The entries of the renderers, which combine both. */
const PAGES = [
  "renderer/landing_window",
  "renderer/print_window",
  "renderer/document_window",
  "renderer/spreadsheet_window",
];

export const PACKAGES = [...APPLICATION, ...SERVED, ...PAGES];

/** Most pages don't need this package and the following ones, so their entries must import them dynamically. */
export const FIRST_ON_DEMAND = PACKAGES.indexOf("devtools");

/**
 * The order of folders inside a package, from the lowest to the highest. An entry is the path of a folder or module;
 * the longest matching one applies. "tools/*" means all folders in "tools" without their own entry, which can't import
 * each other. Top-level modules without an entry are above all others.
 */
export const FOLDERS: Record<string, string> = {
  "packages/utils/src": `
    errors < result < numbers < colors < text < objects < containers < graphs < ids < orderKeys < timers < tasks < xml
    < versions < files < dialogs < platform < browser`,

  "packages/signals/src":
    "scopes < state < collections < history < lifetimes < services < inspecting < tracing < measuring < logging < events < react",

  "packages/i18n/src":
    "locale.ts < formatDate.ts < foldCase.ts < createTextFinder.ts < createTextComparer.ts < compareTexts.ts < languageOfText.ts < toUppercase.ts < createMessages.ts < react",

  "packages/ooxmlTransformer/src": "OOJSON.ts < names < reading < writing",

  "packages/xsd-types/src": "types < codec < schemas",

  "packages/core-contracts/src": "paths < archive < partTypes < snapshot < fileStructure < newPackage",

  "packages/formulas/src": "formats < typed < syntax < functions < references < language < tokens < editing < help",

  "packages/workbook/src": "model < cells < nodes < WorkbookDraft.ts < xml < package < packing",

  "packages/instructions/src": "instruction < formulas < execution < document",

  "packages/sheet-operations/src": `
    context < lines < areas < references < following < selection < styles < borders < formats < drawings < tables < values
    < links < comments < protection < sizes < validations < typing < merges < conditionalFormats < clearing < names
    < regions < filters < sorting < shifts < clipboard < filling < calculated < search < charts < sheets < views
    < pages < soundness`,

  "packages/calculation/src": "values < functions < formula < engine < worker",

  "packages/graphics/src": "fonts < text < drawing < pictures < pdf < viewport",

  "packages/zizove/src": `
    common < elements < model/theme < model/revisions < model/properties < model/fonts < model/styles
    < model/observations < model/drawings < model/relationships < model/localRoots < model/notes < model/figures
    < model/inline < model/equations < model/numbering < model/paragraphs < model/tables < model/comments
    < model/people < model/documentStyles < model/sections < model/document < model/fields < model/revisedTree
    < ranges < visitor < chunk < transforms`,

  "packages/mapper/src": `
    layout/PageLayout.ts < layout/LayoutExtras.ts < layout/document < layout/paragraph < layout/floats < layout/table
    < layout/flow < layout/figures < layout/notes < layout/page < layout/autofit < layout < projection < fonts`,

  "packages/core/src": "equations < painting < pdf < screen",

  "packages/grid/src": `
    geometry < text < scene < formats < charts/reading < charts/rendering < charts < drawings < cells < fitting < headers
    < overlays < screen < pages`,

  "packages/files/src": "errors < withRetry.ts < callSystem.ts < readFile.ts < checks < status < writing",

  "packages/desktop-ipc/src": `
    logLine.ts < ports < settings < payloads < transfer < peer < endpoints < tables < bootstrap < window < conversion
    < bridge < page < devtools`,

  "packages/desktop-shell/src":
    "events < system < ports < worker < files < engine < bridge < page < window < dialogs < app",

  "packages/updater/src": `
    errors < log < values.ts < CacheEntry.ts < config < manifests < files < cache < state < operation < flow < downloads
    < system < diagnostics < authorization < coordinator < publishing`,

  "packages/desktop/src": `
    appSession.ts < SerialOperationQueue.ts < ZorvyDialog.ts < config < logging < network < system < help
    < SettingsManager < usageStatistics < openMetrics < AutoRecoverManager < SecureStorage < AuthManager < UpdateManager
    < WindowManager < printing < FileManager/uniqId.ts < FileManager/State.ts < FileManager/opening
    < FileManager/conversion < FileManager/recovery < FileManager/DocumentWindow.ts < FileManager/saving
    < FileManager/closing < FileManager < LandingManager < DevtoolsManager < application`,

  "src/conversion": "loggedRetries.ts < opening < beginning",

  "src/updater": "helperProtocol.ts < processes.ts < coordinator < helper",

  "ui/design-system/src": `
    classNames.ts < messages.ts < theme < focus < text < icons < layers < tooltip < buttons < menus < popover < toolbar
    < fields < colors < marks < lists < notices < toasts < modal < pickers < onboarding < panels < comments`,

  "editor/shared/src": `
    rendering < app < host < settings < featureFlags < actions < Feature.ts < input < controls < fonts < mode < title
    < undo < zoom < starting < recovery/shortenText.ts < recovery/showUninsertedText.ts
    < recovery/FileRecoveryChoiceStore.ts < frame < search < comments < links < printing < desktop < assets < pictures
    < clipboard < account < recovery < file < help < updates < usageStatistics < testApi`,

  "editor/document/src": `
    FileStore.ts < instructions < positions < editing < view < selection < lists < typing < formatting < paragraphs
    < styles < rulers < outline < fields < tables < tracking < pageSetup < headers < comments < search < page < spelling
    < links < review < pictures < clipboard < desktop < testApi < diagnostics`,

  "editor/spreadsheet/src": `
    editing < outside < dialogs < sheets < grid < selection < fields < cellEditor < calculation < collaborators
    < formatting < functions < totals < sorting < filters < names < links < protection < comments < drawings
    < printing/printParameters.ts < charts < pictures
    < conditionalFormats < valueLists < cellErrors < pivotTables < refusals < clipboard < filling < aiCells < cells < view
    < gestures < gridView < search < importRanges < formulaServer < hoverCard < printing
    < desktop < usageStatistics`,

  "served/egwalker/src": `
    events < graph < controls < executor < manager < sequences < registry < nodes < versions < model`,

  "served/shared-workbook/src": "rebasing < history",

  "served/sdrf/src": "SdrfError.ts < frames < values",

  "served/session-client/src": "http < errors < routes < requests < pacing < push < status < session < offline < sync",

  "served/document-crdt/src": "replica",

  "served/session/src": `
    settings < hostFrame < session < statistics < serviceWorker < presence < notices < offline < assets < export
    < host < copies < status < page < drafts < viewer < document < spreadsheet < desktop`,

  "served/services-menu/src": "addresses < settings < counter < feedback < banner < onboardings < menu",

  "served/promotions/src": "services < records < userData < content < kit < formats < renderer < errors < queue",

  "served/devtools/src": "onboardings",

  // All tools may use the same base folders, but only two of the other tools.
  "devtools/src": `
    diagnostics < settings < host < viewport < windows < tasks < values < files < tools/tree < tools/desktop < tools/* < start
    < pages`,

  "renderer/landing_window": "landingApi.ts < messages.ts < files < HubStore.ts < dialogs < recent < account < sidebar",
};

/**
 * Places that may import types and dynamic modules from higher folders: the text model and its readers use each other's
 * types, and one module loads parts of the layout that few documents need.
 */
export const LATE_IMPORTS = ["packages/zizove", "packages/mapper/src/layout/LayoutExtras.ts"];

/**
 * Maximum source size in bytes of the modules in a folder that a renderer may load at the start. Excludes code that is
 * only needed for collaboration, pasting or rare functions.
 */
export const START_LIMITS = [
  { page: "editor/spreadsheet/src/index.ts", folder: "packages/instructions", limit: 200_000 },
  { page: "editor/spreadsheet/src/index.ts", folder: "packages/calculation/src/functions/distributions", limit: 0 },
  { page: "editor/spreadsheet/src/index.ts", folder: "editor/shared/src/clipboard/css", limit: 0 },
  { page: "editor/document/src/index.ts", folder: "editor/shared/src/clipboard/css", limit: 0 },
];
