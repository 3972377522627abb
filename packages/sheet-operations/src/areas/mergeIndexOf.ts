export { type MergedRange, mergeIndexOf } from "@zorvy/instructions";
