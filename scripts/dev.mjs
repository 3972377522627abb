// Starts the application with its developer tools, which its help menus switch on: npm run dev [file]
import "./checkNode.mjs";
import { startEntry } from "./build/startEntry.mjs";

await startEntry("developers/developerMain.js");
