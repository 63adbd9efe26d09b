/** The ways into the light studio. They show only where there is one. */
export const canOpenStudio = () => window.KavoronLichtUI !== undefined;

export const openStudio = () => window.KavoronLichtUI?.open();
