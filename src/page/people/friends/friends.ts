/** Who is online and hears what: the friends' box in the sidebar, their page in the settings, and users' pictures. */
export function startFriends(): void {}
