/** The administrators' page of the settings. It is loaded when one of them opens it for the first time. */
export {};
