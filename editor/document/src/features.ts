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
 * All features of the text editor, by module name. If several features use a key, the first enabled action runs. So
 * features that only apply in some places, such as on a selected picture, come before those that apply to any text.
 */
export const features: Readonly<Record<string, Feature>> = {
  // Features of all editors.
  fileFeature,
  saveStateFeature,
  accountFeature,
  modeFeature,
  printFeature: printFeature(documentHost),
  helpFeature,
  updatesFeature,
  undoFeature: undoFeature(commandManager),
  // Features that only apply in some places.
  picturesFeature,
  tablesFeature,
  headersFeature,
  // Keys that move the focus out of the document.
  regionNavigation,
  // Features that apply to any text.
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
  // Display of the document.
  pagesFeature,
  rulersFeature,
  outlineFeature,
  zoomFeature,
  // Features without a user interface.
  unsupportedContent: { services: [unsupportedContentMetric] },
  // Disabled unless a test enables it.
  testApiFeature: testApiFeature(() => import("./testApi/TestApi.ts")),
};
