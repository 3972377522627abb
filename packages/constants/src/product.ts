/** How the application is called: for the user, and for folders, packages and the system's lists. */
export const product = { productName: "Lumoko Scrivo", installerName: "lumoko-scrivo" };
