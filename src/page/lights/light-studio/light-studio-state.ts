/** What the light studio shows at the moment. Nothing of it is stored: the show itself lives in `rig`. */

export type LightStudioTab = 'show' | 'fx' | 'room' | 'conn';
export type LightStudioView = '3d' | 'top';

export const studio = {
  tab: 'show' as LightStudioTab,
  view: '3d' as LightStudioView,
  /** The fixtures that are open in the editor, and selected on the stage or in the list. */
  editing: null as string | null,
  selId: null as string | null,
  /** Whether the editor's channels are tried by hand. */
  testing: false,
  /** The head whose zone is edited, and whether it traces its edge. */
  zSel: 0,
  zSweep: false,
  /** Whether the show's fine settings are unfolded. */
  moreOpen: false,
};

/** The camera of the 3D room, and what its scene was built for. Angles are radians, lengths metres. */
export const S3 = {
  /** Changes with the room and the fixtures, and the scene is built anew. */
  sig: '',
  /** Empty it to have the size and resolution set anew. */
  size: '',
  /** Around the room, 0 from the audience; and from the vertical. */
  th: 0.6,
  ph: 1.05,
  r: 9,
  /** Where the pointer drags from, and how many pixels it has travelled. */
  drag: null as { x: number; y: number } | null,
  moved: 0,
  /** Turns by itself. */
  auto: false,
};
