/*
 * Calls `shareRendererProcess` as a side effect of being imported.
 */
import { shareRendererProcess } from "@zorvy/desktop-shell/testing";

shareRendererProcess();
