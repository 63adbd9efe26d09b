/** The way into the light studio, which is loaded when it is opened for the first time. */
export async function openLightStudio(): Promise<void> {
  const { open } = await import('../light-studio/light-studio');
  open();
}
