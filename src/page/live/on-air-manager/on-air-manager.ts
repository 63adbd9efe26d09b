/** Broadcasting from the program. It is loaded when a DJ opens it for the first time. */
export {};
