/** What a DJ gave as their website: the server sends it as it was typed. */

/** A host with a dot, and perhaps a port, before anything else. */
const BARE_ADDRESS = /^[^\s/:?#@\\]+\.[^\s/:?#@\\]+(?::\d+)?(?:[/?#]|$)/;
const WEB_ADDRESS = /^https?:\/\//i;

/** `address` is there only for what the browser may open; `text` is what people read. */
export function readWebsite(website: string): { address?: string; text: string } {
  const typed = website.trim();
  const address = BARE_ADDRESS.test(typed) ? `https://${typed}` : typed;
  if (!WEB_ADDRESS.test(address) || !URL.canParse(address)) return { text: typed };
  return { address: new URL(address).href, text: address.replace(WEB_ADDRESS, '').replace(/\/$/, '') };
}
