// Starts the application from its source, and does first whatever is still missing: npm start [file]
import "./checkNode.mjs";
import { startEntry } from "./build/startEntry.mjs";

await startEntry("main/main.js");
