/** The library that plays HLS streams: it is large, so it comes with the first player that opens. */

/** Undefined when it can't be loaded, or not used in this browser. */
export async function loadHls(): Promise<typeof import('hls.js').default | undefined> {
  try {
    const { default: Hls } = await import('hls.js');
    return Hls.isSupported() ? Hls : undefined;
  } catch {
    return undefined;
  }
}
