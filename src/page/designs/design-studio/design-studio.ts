/** Edits designs while the page shows them. It is loaded when it is opened for the first time. */
export {};
