export { type Merge, mergeIndexOf } from "@zorvy/instructions";
