// Starts the application with its developer tools, which are enabled in the help menus: npm run dev [file]
import "./checkNode.mjs";
import { startEntry } from "./build/startEntry.mjs";

await startEntry("developers/developerMain.js");
