/** The program's icons: rounded lines on a 24 × 24 grid in the text's colour; the transport's are filled. */
import { icon } from './markup';

// Transport
export const playIcon = icon('<path fill="currentColor" d="M7.5 5.2v13.6L18.6 12z"/>');
/**
 * One path draws both bars. After `z` the pen is back at 7.5 4.2, so `m7.6 0` begins the second at
 * 15.1. They reach from 5.9 to 10.5 and from 13.5 to 18.1, evenly about the middle, 12. A stroke
 * would thicken them and narrow the gap, hence `stroke="none"`.
 */
export const pauseIcon = icon(
  '<path fill="currentColor" stroke="none" d="M7.5 4.2h1.4a1.6 1.6 0 0 1 1.6 1.6v12.4a1.6 1.6 0 0 1-1.6 1.6H7.5a1.6 1.6 0 0 1-1.6-1.6V5.8a1.6 1.6 0 0 1 1.6-1.6zm7.6 0h1.4a1.6 1.6 0 0 1 1.6 1.6v12.4a1.6 1.6 0 0 1-1.6 1.6h-1.4a1.6 1.6 0 0 1-1.6-1.6V5.8a1.6 1.6 0 0 1 1.6-1.6z"/>',
);
export const nextIcon = icon(
  '<path fill="currentColor" d="M5.5 6v12l9.5-6z"/><path stroke-width="2.25" d="M18.8 6v12"/>',
);
/**
 * The mirror image of `nextIcon`: each x is 24 minus the one there, so 5.5 becomes 18.5, 15
 * becomes 9, and the bar moves from 18.8 to 5.2. Change both together, or the two buttons no
 * longer match.
 */
export const previousIcon = icon(
  '<path fill="currentColor" d="M18.5 6v12L9 12z"/><path stroke-width="2.25" d="M5.2 6v12"/>',
);
export const stopIcon = icon('<rect fill="currentColor" x="6.5" y="6.5" width="11" height="11" rx="1.5"/>');
/**
 * One line crosses unbroken, the other stops at 9.5 15.4 and goes on at 14.5 8.6. That gap makes
 * it seem to pass underneath.
 */
export const shuffleIcon = icon(
  '<path d="M3 7h2.8a5 5 0 0 1 4.1 2.1l4.2 5.8a5 5 0 0 0 4.1 2.1H21"/><path d="m18 14 3 3-3 3"/><path d="M3 17h2.8a5 5 0 0 0 3.7-1.6M21 7h-2.8a5 5 0 0 0-3.7 1.6"/><path d="m18 4 3 3-3 3"/>',
);
/**
 * The lower half is the upper one turned by 180° about 12 12: the arrow tip at 20 6.5 comes to lie
 * at 4 17.5.
 */
export const repeatIcon = icon(
  '<path d="M4 11.5V10a3.5 3.5 0 0 1 3.5-3.5H20"/><path d="m17 3.5 3 3-3 3"/><path d="M20 12.5V14a3.5 3.5 0 0 1-3.5 3.5H4"/><path d="m7 20.5-3-3 3-3"/>',
);
/**
 * Repeats the four paths of `repeatIcon`, so that switching between the two leaves the loop where
 * it is; a change to the loop belongs in both. The digit has a thinner stroke to fit inside.
 */
export const repeatOneIcon = icon(
  '<path d="M4 11.5V10a3.5 3.5 0 0 1 3.5-3.5H20"/><path d="m17 3.5 3 3-3 3"/><path d="M20 12.5V14a3.5 3.5 0 0 1-3.5 3.5H4"/><path d="m7 20.5-3-3 3-3"/><path stroke-width="1.5" d="m11 10.8 1.4-.9v4.3"/>',
);
/**
 * The line starts in the middle, goes round the left loop, passes 12 12 again and goes round the
 * right one. There `s` mirrors the last control point, which keeps the crossing free of a kink.
 */
export const endlessIcon = icon(
  '<path d="M12 12c-1.9-2.7-3.4-4.2-5.3-4.2a4.2 4.2 0 0 0 0 8.4c1.9 0 3.4-1.5 5.3-4.2s3.4-4.2 5.3-4.2a4.2 4.2 0 0 1 0 8.4c-1.9 0-3.4-1.5-5.3-4.2z"/>',
);

// Sound
const speaker = '<path d="M4 9.5v5h3.3l4.7 4v-13l-4.7 4z"/>';
/**
 * Both waves are centred on the speaker's height, 12: one goes from 9 to 15, the other from 6.3 to
 * 17.7. `volumeLowIcon` has the inner one at the same place, so nothing jumps when the volume
 * changes.
 */
export const volumeIcon = icon(
  `${speaker}<path d="M15.5 9a4.4 4.4 0 0 1 0 6M18.3 6.3a8.2 8.2 0 0 1 0 11.4"/>`,
);
export const volumeLowIcon = icon(`${speaker}<path d="M15.5 9a4.4 4.4 0 0 1 0 6"/>`);
/**
 * After the first stroke the pen is at 20.6 14.3; `m0-4.6` lifts it to 20.6 9.7, from where the
 * second stroke completes the cross.
 */
export const volumeOffIcon = icon(`${speaker}<path d="m16 9.7 4.6 4.6m0-4.6L16 14.3"/>`);
/**
 * Each upright has a gap of 4 with its crossbar halfway: the first stops at 11 and resumes at 15,
 * with the bar at 13. To move a knob, shift the gap and the bar by the same amount.
 */
export const equalizerIcon = icon(
  '<path d="M6 4v7m0 4v5M12 4v3m0 4v9M18 4v9m0 4v3M3.8 13h4.4m1.6-4h4.4m1.6 6h4.4"/>',
);
/**
 * The knobs are hollow, so the lines have to stop at their rims: the upper one covers 12.6 to
 * 17.4, and its line leaves out 12.5 to 17.5.
 */
export const slidersIcon = icon(
  '<path d="M4 7h8.5M17.5 7H20M4 17h2.5m5 0H20"/><circle cx="15" cy="7" r="2.4"/><circle cx="9" cy="17" r="2.4"/>',
);
/**
 * The bars stand 3.6 apart and are centred on 12; the second, for example, goes from 7.5 to 16.5.
 */
export const waveIcon = icon('<path d="M3 10.5v3M6.6 7.5v9M10.2 4v16M13.8 8.5v7M17.4 6v12M21 10.5v3"/>');
export const stemsIcon = icon(
  '<path d="M3 6h2l1.5-2.5L9 8.5 10.5 6H21M3 12h8l1.5-2.5 2.5 5 1.5-2.5H21M3 18h4l1.5-2.5 2.5 5 1.5-2.5H21"/>',
);
/**
 * The cradle is a half circle of radius 6.5 that begins at height 11.5, so its lowest point is at
 * 18, just where the stand starts.
 */
export const microphoneIcon = icon(
  '<rect x="9" y="3" width="6" height="11" rx="3"/><path d="M5.5 11.5a6.5 6.5 0 0 0 13 0M12 18v3"/>',
);
/**
 * The second cup begins with a relative `m16 0`, counted from the first cup's start at 4 14.5.
 * Moving the first cup therefore moves both.
 */
export const headphonesIcon = icon(
  '<path d="M4 15v-2.5a8 8 0 0 1 16 0V15"/><path d="M4 14.5h2.2a1.3 1.3 0 0 1 1.3 1.3v3a1.3 1.3 0 0 1-1.3 1.3H5.8A1.8 1.8 0 0 1 4 18.3zm16 0h-2.2a1.3 1.3 0 0 0-1.3 1.3v3a1.3 1.3 0 0 0 1.3 1.3h.4a1.8 1.8 0 0 0 1.8-1.8z"/>',
);

// Music
export const noteIcon = icon(
  '<path d="M9 17.5V5.8L19.5 4v11.5"/><circle cx="6.5" cy="17.5" r="2.5"/><circle cx="17" cy="15.5" r="2.5"/>',
);
export const discIcon = icon(
  '<circle cx="12" cy="12" r="9"/><circle cx="12" cy="12" r="2.3"/><path d="M6.5 12A5.5 5.5 0 0 1 12 6.5"/>',
);
/**
 * The line of 0.01 is there for its round ends, which make a dot as wide as the stroke. Other
 * icons here draw their dots in the same way.
 */
export const albumIcon = icon(
  '<rect x="3.5" y="3.5" width="17" height="17" rx="3"/><circle cx="12" cy="12" r="4.5"/><path d="M12 12h.01"/>',
);
export const artistIcon = icon(
  '<circle cx="9.5" cy="7.5" r="3.7"/><path d="M3 20a6.5 6.5 0 0 1 9.8-5.6"/><path d="M18 18.3v-6.8l3 1.3"/><circle cx="16.2" cy="18.3" r="1.8"/>',
);
/**
 * The lower two lines end at 13 and 10 to leave room for the note. Its stem at 17.5 touches the
 * right edge of the head, 15.5 plus 2.
 */
export const playlistIcon = icon(
  '<path d="M4 6h16M4 11h9M4 16h6M17.5 18v-7.5l3 1.4"/><circle cx="15.5" cy="18" r="2"/>',
);
export const queueIcon = icon(
  '<path d="M11.5 6H20M4 12h16M4 18h16"/><path fill="currentColor" d="M4 3.8v4.4L7.6 6z"/>',
);
export const lyricsIcon = icon(
  '<path d="M6 4h12a2.5 2.5 0 0 1 2.5 2.5v8A2.5 2.5 0 0 1 18 17h-6l-4.5 3.5V17H6a2.5 2.5 0 0 1-2.5-2.5v-8A2.5 2.5 0 0 1 6 4zM7.5 8.7h9M7.5 12.3H13"/>',
);
export const radioIcon = icon(
  '<rect x="3" y="9" width="18" height="11" rx="2.5"/><path d="M6.5 9 17 4M13.5 13h4M13.5 16.2h4"/><circle cx="8.3" cy="14.5" r="2.3"/>',
);
/**
 * The arcs are quarter circles about the dot. The inner ones end 3.7 across and 3.7 down from it,
 * which makes a distance of about 5.2, their radius. A new radius needs new end points too.
 */
export const broadcastIcon = icon(
  '<circle fill="currentColor" cx="12" cy="12" r="1.6"/><path d="M8.3 15.7a5.2 5.2 0 0 1 0-7.4m7.4 0a5.2 5.2 0 0 1 0 7.4M5.3 18.7a9.5 9.5 0 0 1 0-13.4m13.4 0a9.5 9.5 0 0 1 0 13.4"/>',
);
/**
 * Just the path's data, not a whole element as `speaker` is, because the two hearts differ in an
 * attribute of the path. With the same outline, filling the heart doesn't shift it.
 */
const heart =
  'M12 20S3.5 15.2 3.5 9.2A4.7 4.7 0 0 1 8.2 4.5c1.6 0 3 .8 3.8 2.1a4.5 4.5 0 0 1 3.8-2.1 4.7 4.7 0 0 1 4.7 4.7C20.5 15.2 12 20 12 20z';
export const heartIcon = icon(`<path d="${heart}"/>`);
export const heartFilledIcon = icon(`<path fill="currentColor" d="${heart}"/>`);

// Finding the way
export const homeIcon = icon(
  '<path d="m3.5 11 8.5-7 8.5 7"/><path d="M5.8 9.5V18a2 2 0 0 0 2 2h8.4a2 2 0 0 0 2-2V9.5M10 20v-5.5h4V20"/>',
);
export const libraryIcon = icon('<path d="M4.5 4.5v15M9 4.5v15"/><path d="m13 5.3 3-.8 4 14.4-3 .8z"/>');
/**
 * The handle ends on the rim and not inside the glass: 15.6 is 4.8 from the centre both ways,
 * about 6.8 in a straight line, which is the radius.
 */
export const searchIcon = icon('<circle cx="10.8" cy="10.8" r="6.8"/><path d="m20.5 20.5-4.9-4.9"/>');
/**
 * The hub lies at 12.4 and not at 12, since the teeth reach from 3.5 down to 21.2, and the middle
 * of that is 12.35.
 */
export const settingsIcon = icon(
  '<path d="m10 3.5-.6 2.4-1.7 1-2.4-.7-2 3.5 1.8 1.7v2L3.3 15l2 3.5 2.4-.7 1.7 1 .6 2.4h4l.6-2.4 1.7-1 2.4.7 2-3.5-1.8-1.6v-2l1.8-1.7-2-3.5-2.4.7-1.7-1-.6-2.4z"/><circle cx="12" cy="12.4" r="3"/>',
);
export const moreIcon = icon(
  '<g fill="currentColor" stroke="none"><circle cx="5.5" cy="12" r="1.7"/><circle cx="12" cy="12" r="1.7"/><circle cx="18.5" cy="12" r="1.7"/></g>',
);
/**
 * The four chevrons are one shape turned, 12 long and 6 deep about the middle of the grid, so one
 * can replace another without a jump.
 */
export const chevronUpIcon = icon('<path d="m6 15 6-6 6 6"/>');
export const chevronDownIcon = icon('<path d="m6 9 6 6 6-6"/>');
export const chevronLeftIcon = icon('<path d="m15 6-6 6 6 6"/>');
export const chevronRightIcon = icon('<path d="m9 6 6 6-6 6"/>');
export const arrowDownIcon = icon('<path d="M12 4.5v15M5.5 13l6.5 6.5 6.5-6.5"/>');
export const arrowLeftIcon = icon('<path d="M19.5 12h-15m6.5-6.5L4.5 12l6.5 6.5"/>');

// Windows
export const closeIcon = icon('<path d="m6 6 12 12M18 6 6 18"/>');
export const minimizeIcon = icon('<path d="M5.5 12h13"/>');
export const maximizeIcon = icon('<rect x="5.5" y="5.5" width="13" height="13" rx="2"/>');
/**
 * A single path goes clockwise round the frame. Each `m` skips 6 units, from 9 to 15 or back, and
 * so leaves the sides open between the corners.
 */
export const fullscreenIcon = icon(
  '<path d="M4 9V6a2 2 0 0 1 2-2h3m6 0h3a2 2 0 0 1 2 2v3m0 6v3a2 2 0 0 1-2 2h-3m-6 0H6a2 2 0 0 1-2-2v-3"/>',
);
/**
 * The outline stops at 20.5 10 and at 9 18.5, which keeps the lower right corner free for the
 * small filled window.
 */
export const miniPlayerIcon = icon(
  '<path d="M20.5 10V7a2.5 2.5 0 0 0-2.5-2.5H6A2.5 2.5 0 0 0 3.5 7v9A2.5 2.5 0 0 0 6 18.5h3"/><rect fill="currentColor" x="12.5" y="13.5" width="8" height="6" rx="1.5"/>',
);
export const externalIcon = icon(
  '<path d="M14 4h6v6M20 4l-8.5 8.5M18 14v4a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2V8a2 2 0 0 1 2-2h4"/>',
);

// Doing something
export const plusIcon = icon('<path d="M12 5v14M5 12h14"/>');
export const checkIcon = icon('<path d="m4.5 12.8 5 5L19.5 7"/>');
export const editIcon = icon(
  '<path d="m4 20 .9-4.3L16 4.6a1.9 1.9 0 0 1 2.7 0l.7.7a1.9 1.9 0 0 1 0 2.7L8.3 19.1zM14 6.6 17.4 10"/>',
);
export const trashIcon = icon(
  '<path d="M4.5 6.5h15M9 6.5V5a1.5 1.5 0 0 1 1.5-1.5h3A1.5 1.5 0 0 1 15 5v1.5M6.3 6.5l.8 12a2 2 0 0 0 2 1.9h5.8a2 2 0 0 0 2-1.9l.8-12M10 10.5v6m4-6v6"/>',
);
/**
 * The front sheet is hollow, so the one behind it is drawn just where it sticks out; a full
 * rectangle would show through.
 */
export const copyIcon = icon(
  '<rect x="8.5" y="8.5" width="12" height="12" rx="2.5"/><path d="M5.2 15.4A2 2 0 0 1 3.5 13.4V6A2.5 2.5 0 0 1 6 3.5h7.4a2 2 0 0 1 2 1.7"/>',
);
export const moveIcon = icon(
  '<path d="M12 3.5v17M3.5 12h17M9.5 6 12 3.5 14.5 6m0 12L12 20.5 9.5 18M6 14.5 3.5 12 6 9.5m12 0 2.5 2.5-2.5 2.5"/>',
);
export const dragIcon = icon(
  '<g fill="currentColor" stroke="none"><circle cx="9" cy="6" r="1.5"/><circle cx="15" cy="6" r="1.5"/><circle cx="9" cy="12" r="1.5"/><circle cx="15" cy="12" r="1.5"/><circle cx="9" cy="18" r="1.5"/><circle cx="15" cy="18" r="1.5"/></g>',
);
export const gridIcon = icon(
  '<rect x="4" y="4" width="6.5" height="6.5" rx="1.5"/><rect x="13.5" y="4" width="6.5" height="6.5" rx="1.5"/><rect x="4" y="13.5" width="6.5" height="6.5" rx="1.5"/><rect x="13.5" y="13.5" width="6.5" height="6.5" rx="1.5"/>',
);
export const downloadIcon = icon('<path d="M12 4v11m-4.8-4.5L12 15.3l4.8-4.8M4.5 19.5h15"/>');
export const uploadIcon = icon('<path d="M12 15.5v-11M7.2 9 12 4.2 16.8 9M4.5 19.5h15"/>');
/**
 * The lines begin and end at the rims. 8.4 10.7, for instance, is about 2.73 away from the centre
 * 6 12, and the radius is 2.7.
 */
export const shareIcon = icon(
  '<circle cx="6" cy="12" r="2.7"/><circle cx="17.5" cy="5.8" r="2.7"/><circle cx="17.5" cy="18.2" r="2.7"/><path d="m8.4 10.7 6.7-3.6M8.4 13.3l6.7 3.6"/>',
);
export const linkIcon = icon(
  '<path d="M10 14a4 4 0 0 0 5.7 0l3.1-3.1a4 4 0 0 0-5.7-5.7L11.9 6.4"/><path d="M14 10a4 4 0 0 0-5.7 0l-3.1 3.1a4 4 0 0 0 5.7 5.7l1.2-1.2"/>',
);
export const refreshIcon = icon(
  '<path d="M20 4.5v4.7h-4.7M4 19.5v-4.7h4.7"/><path d="M4.4 10.5a8 8 0 0 1 14.4-2.6l1.2 1.3M19.6 13.5a8 8 0 0 1-14.4 2.6L4 14.8"/>',
);
export const undoIcon = icon('<path d="M8 4.5 3.8 8.7 8 13"/><path d="M4 8.7h10.5a5.4 5.4 0 0 1 0 10.8H8"/>');
export const pinIcon = icon('<path d="M9 4h6l-.6 6 3.1 3.2v1.6h-11v-1.6L9.6 10zM12 14.8v5.7"/>');
export const wandIcon = icon(
  '<path d="m4 20 11-11M13 7l4 4M17.5 3v3M16 4.5h3M20 12.5v2.6M18.7 13.8h2.6M8.5 4v2.6M7.2 5.3h2.6"/>',
);
export const sparklesIcon = icon(
  '<path d="M10 5.5 11.8 10l4.7 2-4.7 2L10 18.5 8.2 14l-4.7-2 4.7-2zM18 3.2v4.6M15.7 5.5h4.6M18.5 16.7v3.6M16.7 18.5h3.6"/>',
);

// People and accounts
export const userIcon = icon('<circle cx="12" cy="8" r="4"/><path d="M4.5 20.5a7.5 7.5 0 0 1 15 0"/>');
export const usersIcon = icon(
  '<circle cx="9" cy="8.3" r="3.6"/><path d="M2.5 20a6.5 6.5 0 0 1 13 0M15.5 4.9a3.6 3.6 0 0 1 0 6.8M18 14.4a6.5 6.5 0 0 1 3.5 5.6"/>',
);
export const userPlusIcon = icon(
  '<circle cx="9.5" cy="8" r="3.8"/><path d="M2.8 20a6.8 6.8 0 0 1 13.4 0M19 7.5v6M16 10.5h6"/>',
);
export const signOutIcon = icon(
  '<path d="M10 4H6.5A2.5 2.5 0 0 0 4 6.5v11A2.5 2.5 0 0 0 6.5 20H10M9.5 12h11M16.5 8l4 4-4 4"/>',
);
export const chatIcon = icon(
  '<path d="M12 4c5 0 8.5 3.3 8.5 7.5S17 19 12 19c-1 0-2-.1-2.9-.4L4.5 20.5l1-3.9a7 7 0 0 1-2-5.1C3.5 7.3 7 4 12 4z"/>',
);
export const mailIcon = icon(
  '<rect x="3.5" y="5" width="17" height="14" rx="2.5"/><path d="m4.5 7 7.5 6 7.5-6"/>',
);
export const lockIcon = icon(
  '<rect x="5" y="10.5" width="14" height="10" rx="2.5"/><path d="M8 10.5V7.8a4 4 0 0 1 8 0v2.7M12 14.5v2"/>',
);
export const eyeIcon = icon(
  '<path d="M2.5 12S6 5.5 12 5.5 21.5 12 21.5 12 18 18.5 12 18.5 2.5 12 2.5 12z"/><circle cx="12" cy="12" r="2.8"/>',
);
/**
 * The lids have gaps where the slash from 4 4 to 20 20 crosses them, between 6.3 7.3 and 9.8 5.8
 * and again at the lower right. Of the iris half a circle is left, on one side of the slash.
 */
export const eyeOffIcon = icon(
  '<path d="M9.8 5.8A9 9 0 0 1 12 5.5c6 0 9.5 6.5 9.5 6.5a16 16 0 0 1-2.5 3.3M6.3 7.3A15.5 15.5 0 0 0 2.5 12S6 18.5 12 18.5a9 9 0 0 0 4.5-1.2M10 10a2.8 2.8 0 0 0 4 4M4 4l16 16"/>',
);
export const shieldIcon = icon(
  '<path d="M12 3.5 5 6v5.5c0 4.5 3 7.5 7 9 4-1.5 7-4.5 7-9V6zM9 11.8l2.2 2.2 3.8-4"/>',
);
export const giftIcon = icon(
  '<path d="M5 11.5V18a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2v-6.5M3.5 8h17v3.5h-17zM12 8v12M12 8S11 3.8 8.5 3.8a2.1 2.1 0 0 0 0 4.2zM12 8s1-4.2 3.5-4.2a2.1 2.1 0 0 1 0 4.2z"/>',
);

// Telling something
export const infoIcon = icon('<circle cx="12" cy="12" r="9"/><path d="M12 11v5.5M12 7.6v.01"/>');
export const warningIcon = icon(
  '<path d="M10.5 4.7 3 17.7a1.7 1.7 0 0 0 1.5 2.6h15a1.7 1.7 0 0 0 1.5-2.6l-7.5-13a1.7 1.7 0 0 0-3 0zM12 9.5v4M12 16.7v.01"/>',
);
export const offlineIcon = icon(
  '<path d="M8 6.5a6 6 0 0 1 9.3 3.6 4.5 4.5 0 0 1 2.9 7.4M16.5 18.5H7a4.5 4.5 0 0 1-.9-8.9l.2-1.1M4 4l16 16"/>',
);
export const clockIcon = icon('<circle cx="12" cy="12" r="9"/><path d="M12 7v5l3.3 2"/>');
export const chartIcon = icon('<path d="M4 20h16M6.5 16v-4M12 16V5M17.5 16V9"/>');
/**
 * Told apart from `globeIcon` by its two parallels at 9.5 and 14.5, where that one has a single
 * line at 12. At these heights the circle is about 17.3 wide, so lines of 17 stay inside it.
 */
export const languageIcon = icon(
  '<circle cx="12" cy="12" r="9"/><path d="M3.5 9.5h17M3.5 14.5h17M12 3c-5 5-5 13 0 18 5-5 5-13 0-18z"/>',
);

// Things
export const folderIcon = icon(
  '<path d="M3.5 17.5v-11A2 2 0 0 1 5.5 4.5h3.7l2.3 2.5h7a2 2 0 0 1 2 2v8.5a2 2 0 0 1-2 2h-13a2 2 0 0 1-2-2z"/>',
);
export const imageIcon = icon(
  '<rect x="3.5" y="4.5" width="17" height="15" rx="2.5"/><circle cx="8.7" cy="9.5" r="1.5"/><path d="m4 17 4.5-4 3.5 3 3.5-4 5 4.8"/>',
);
export const cameraIcon = icon(
  '<path d="M3.5 17.5V9a2 2 0 0 1 2-2h2.7l1.5-2.5h4.6L15.8 7h2.7a2 2 0 0 1 2 2v8.5a2 2 0 0 1-2 2h-13a2 2 0 0 1-2-2z"/><circle cx="12" cy="13" r="3.5"/>',
);
export const videoIcon = icon(
  '<rect x="3" y="6" width="12.5" height="12" rx="2.5"/><path d="m15.5 11 5.5-3.5v9L15.5 13"/>',
);
export const phoneIcon = icon('<rect x="6.5" y="3" width="11" height="18" rx="2.5"/><path d="M11 17.8h2"/>');
export const monitorIcon = icon(
  '<rect x="3" y="4.5" width="18" height="12" rx="2.5"/><path d="M12 16.5V20M8.5 20h7"/>',
);
export const laptopIcon = icon('<rect x="5" y="5.5" width="14" height="10" rx="2"/><path d="M2.5 18.5h19"/>');
export const globeIcon = icon(
  '<circle cx="12" cy="12" r="9"/><path d="M3 12h18M12 3c5 5.2 5 12.8 0 18-5-5.2-5-12.8 0-18"/>',
);
/** A screen beside a phone. */
export const devicesIcon = icon(
  '<path d="M12 16.5H5A2 2 0 0 1 3 14.5V7a2 2 0 0 1 2-2h12a2 2 0 0 1 2 2M7 20h5"/><rect x="15" y="10" width="6.5" height="11" rx="1.8"/>',
);
export const speakerIcon = icon(
  '<rect x="6" y="3" width="12" height="18" rx="2.5"/><circle cx="12" cy="14.5" r="3.2"/><path d="M12 7.3v.01"/>',
);
/**
 * Both arcs have the radius 8.5 and join the same two points. The first takes the short way and
 * makes the hollow edge, the second has the large-arc flag set and makes the round back.
 */
export const moonIcon = icon('<path d="M20 14.5A8.5 8.5 0 0 1 9.5 4a8.5 8.5 0 1 0 10.5 10.5z"/>');
/**
 * The three dots of paint are lines of 0.01 with a wider stroke, since the stroke's width is what
 * sets their size.
 */
export const paletteIcon = icon(
  '<path d="M12 3.5a8.5 8.5 0 0 0 0 17c1.5 0 2-1 1.7-2.2-.4-1.6.4-2.8 2-2.8H18a2.5 2.5 0 0 0 2.5-2.5C20.5 7.5 16.7 3.5 12 3.5z"/><path stroke-width="2.250" d="M7.5 12.5v.01M9.5 8.2v.01M14.5 8.2v.01"/>',
);
export const bulbIcon = icon('<path d="M9.5 17c0-2-3-3.3-3-7a5.5 5.5 0 0 1 11 0c0 3.7-3 5-3 7zM10 20.5h4"/>');
