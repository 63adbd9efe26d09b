/** Addresses of devices on the network. */

/** Up to 255, without zeros before it: the main process sends nothing to any other. */
const NUMBER = String.raw`(25[0-5]|2[0-4]\d|1\d\d|[1-9]?\d)`;
const ADDRESS = String.raw`${NUMBER}(\.${NUMBER}){3}`;
const WHOLE_ADDRESS = new RegExp(`^${ADDRESS}$`);

/** For the `pattern` of a field whose text is trimmed. */
export const IP_PATTERN = String.raw`\s*${ADDRESS}\s*`;

export const isIpAddress = (text: unknown): text is string =>
  typeof text === 'string' && WHOLE_ADDRESS.test(text);
