/** Greets by first name and time of day; nobody is greeted without a name. */
export function greeting(userName: string, now: Date): string {
  const [firstName] = userName.trim().split(/\s/);
  if (!firstName) return '';
  const hour = now.getHours();
  const hello =
    hour >= 5 && hour < 11
      ? 'Guten Morgen'
      : hour >= 11 && hour < 17
        ? 'Hallo'
        : hour >= 17 && hour < 22
          ? 'Guten Abend'
          : 'Hey';
  return `${hello}, ${firstName}`;
}
