// Starts the application from its source, and does first whatever is still missing: npm start [file]
import { fileURLToPath } from "node:url";
import { isBuilt } from "./build/buildState.mjs";
import "./installDesktop.mjs";

if (!isBuilt()) await import("./build.mjs");

// This process becomes the application, which spares the start of another.
const main = new URL("../dist/main/main.js", import.meta.url);
process.argv[1] = fileURLToPath(main);
process.env.ZORVY_UNPACKAGED = "1";
// npm runs its scripts in the project's folder, but the user names a file from their own.
if (process.env.INIT_CWD) process.chdir(process.env.INIT_CWD);
await import(main);
