/** Profiles of fixtures that can be bought. They are loaded when the user looks for one. */
export {};
