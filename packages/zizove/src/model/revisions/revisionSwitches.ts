/** Whether tracked changes are read from files and written back. */
export const trackedChangesEnabled: boolean = true;

/**
 * The same for the insertion and deletion of single rows and cells, and for changes of a table's grid. Such marks stay
 * in the file as they came.
 */
export const tableRevisionsEnabled: boolean = false;
