/** What shows laid-out pages: on the screen, and in PDF files. */

export { paintPage } from "./painting/paintPage.ts";
