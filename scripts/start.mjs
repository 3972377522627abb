// Starts the application from its source, after installing and building what is missing: npm start [file]
import "./checkNode.mjs";
import { startEntry } from "./build/startEntry.mjs";

await startEntry("main/main.js");
