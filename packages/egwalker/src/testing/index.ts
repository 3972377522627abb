export { checkHistories, type HistoryOptions } from "../nodes/testing/checkHistories.ts";
