/** Live DJs, their profiles and recordings: who is on air, and watching them. */
export function startOnAir(): void {}
