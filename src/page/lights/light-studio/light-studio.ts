/** The editor of the light show, which covers the window. It is loaded when it is opened for the first time. */
import { onSignInChange } from '../../core/session';
import { openOverlay } from '../../ui/overlays/overlays';
import { addWizard } from './add-wizard';
import { paneConn } from './connection-pane';
import { closeCueMenu } from './cue-menu';
import { paneFx } from './fixture-list';
import {
  buildWindow,
  closeModal,
  draw,
  drawStatus,
  editFixture,
  endTrials,
  root,
  showTab,
} from './light-studio-window';
import { drawSrc } from './music-source';
import { drawOutputLine } from './output-display';
import { planStage } from './plan-stage';
import { paneRoom } from './room-pane';
import { roomStage } from './room-stage';
import { paneShow } from './show-pane';
import { connectKeys } from './studio-keys';
import { startLoop, stopLoop } from './studio-loop';
import { releaseHolds } from './studio-pads';
import { readOut } from './studio-read-outs';
import { lights, S3, studio } from './studio-state';

const stages = { '3d': roomStage, top: planStage };

const isOpen = () => root.classList.contains('on');
let leaveOverlay = () => {};

function build(): void {
  buildWindow({
    panes: { show: paneShow, fx: paneFx, room: paneRoom, conn: paneConn },
    ...{ stages, addFixtures: addWizard, close },
  });
  connectKeys();
  lights().on('status', drawStatus);
  lights().on('status', drawOutputLine);
  lights().on('ext', () => {
    if (isOpen()) void drawSrc();
  });
  // Lamps that are tried by hand would stay so behind the sign-in screen.
  onSignInChange((user) => {
    if (!user && isOpen()) close();
  });
  window.KavoronLichtUI = {
    ...{ open, close, _S3: S3, _set: showTab, _edit: editFixture, _wizard: addWizard },
  };
}

export function open(): void {
  if (!root.isConnected) build();
  if (!isOpen()) {
    root.classList.add('on');
    document.body.classList.add('li-open');
    // The player's own keys go on working.
    leaveOverlay = openOverlay(root, close, { fillsWindow: true, blocksPage: false });
  }
  draw();
  startLoop({ draw: (time) => stages[studio.view].draw(time), readOut });
}

/** The show itself goes on, with its effects and programs. */
function close(): void {
  closeCueMenu();
  closeModal();
  stopLoop();
  endTrials();
  releaseHolds();
  lights().manual.identify = null;
  root.classList.remove('on');
  document.body.classList.remove('li-open');
  leaveOverlay();
}
