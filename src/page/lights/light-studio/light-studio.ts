/** The editor of the light show, which covers the window. It is loaded when it is opened for the first time. */
export {};
