import {
  accountFeature,
  documentHost,
  type Feature,
  fileFeature,
  helpFeature,
  modeFeature,
  printFeature,
  regionNavigation,
  saveStateFeature,
  testApiFeature,
  undoFeature,
  updatesFeature,
} from "@zorvy/editor-shared";
import { clipboardFeature } from "./clipboard/clipboardFeature.ts";
import { unsupportedContentMetric } from "./diagnostics/UnsupportedContentMetric.ts";
import { commandManager } from "./editing/CommandManager.ts";
import { contentsFeature } from "./fields/contents/contentsFeature.ts";
import { fieldsFeature } from "./fields/fieldsFeature.ts";
import { formattingFeature } from "./formatting/formattingFeature.ts";
import { headersFeature } from "./headers/headersFeature.ts";
import { linksFeature } from "./links/linksFeature.ts";
import { listsFeature } from "./lists/listsFeature.ts";
import { outlineFeature } from "./outline/outlineFeature.ts";
import { pagesFeature } from "./page/pagesFeature.ts";
import { pageSetupFeature } from "./pageSetup/pageSetupFeature.ts";
import { paragraphsFeature } from "./paragraphs/paragraphsFeature.ts";
import { picturesFeature } from "./pictures/picturesFeature.ts";
import { reviewFeature } from "./review/reviewFeature.ts";
import { rulersFeature } from "./rulers/rulersFeature.ts";
import { documentSearch } from "./search/documentSearch.ts";
import { selectionFeature } from "./selection/selectionFeature.ts";
import { spellingFeature } from "./spelling/spellingFeature.ts";
import { stylesFeature } from "./styles/stylesFeature.ts";
import { tablesFeature } from "./tables/tablesFeature.ts";
import { typingFeature } from "./typing/typingFeature.ts";
import { zoomFeature } from "./view/zoomFeature.ts";

/**
 * All that the editor of text documents can do, by the names of the modules. Where features share a key the earlier one
 * is asked first, so what acts only in some places, as on a selected picture, stands before what acts in any text.
 */
export const features: Readonly<Record<string, Feature>> = {
  // What every editor has.
  fileFeature,
  saveStateFeature,
  accountFeature,
  modeFeature,
  printFeature: printFeature(documentHost),
  helpFeature,
  updatesFeature,
  undoFeature: undoFeature(commandManager),
  // What acts in some places only.
  picturesFeature,
  tablesFeature,
  headersFeature,
  // What leads out of the text.
  regionNavigation,
  // What acts in any text.
  selectionFeature,
  typingFeature,
  clipboardFeature,
  stylesFeature,
  formattingFeature,
  listsFeature,
  paragraphsFeature,
  linksFeature,
  fieldsFeature,
  contentsFeature,
  pageSetupFeature,
  documentSearch,
  spellingFeature,
  reviewFeature,
  // What the user sees of the document.
  pagesFeature,
  rulersFeature,
  outlineFeature,
  zoomFeature,
  // What the user doesn't see.
  unsupportedContent: { services: [unsupportedContentMetric] },
  // Off until a test switches it on.
  testApiFeature: testApiFeature(() => import("./testApi/TestApi.ts")),
};
