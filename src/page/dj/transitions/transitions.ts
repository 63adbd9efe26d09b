/** Leads from one song into the next: crossfades, planned mixes, and the order that suits them. */
export function startTransitions(): void {}
