/** Other apps that may control the music. */
export function startLinkedApps(): void {}
