/** The editor of the light show, which covers the window. It is loaded when it is opened for the first time. */
import { onSignInChange } from '../../core/session';
import { openOverlay } from '../../ui/overlays/overlays';
import { on } from '../light-show/light-events';
import { rig } from '../light-show/show-rig';
import { paneConn } from './connection/connection-pane';
import { drawOutputLine } from './connection/output-display';
import { addWizard } from './fixtures/add-wizard';
import { paneFx } from './fixtures/fixture-list';
import { connectKeys } from './light-keys';
import { readOut } from './light-read-outs';
import { startLoop, stopLoop } from './light-studio-loop';
import { S3, studio } from './light-studio-state';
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
import { planStage } from './plan/plan-stage';
import { roomStage } from './room/room-stage';
import { paneRoom } from './room-pane';
import { closeCueMenu } from './show/cue-menu';
import { releaseHolds } from './show/light-pads';
import { drawSrc } from './show/music-source';
import { paneShow } from './show/show-pane';

const stages = { '3d': roomStage, top: planStage };

const isOpen = () => root.classList.contains('on');
let leaveOverlay = () => {};

function build(): void {
  buildWindow({
    panes: { show: paneShow, fx: paneFx, room: paneRoom, conn: paneConn },
    stages,
    addFixtures: addWizard,
    close,
  });
  connectKeys();
  on('status', drawStatus);
  on('status', drawOutputLine);
  on('ext', () => {
    if (isOpen()) void drawSrc();
  });
  // Lamps that are tried by hand would stay so behind the sign-in screen.
  onSignInChange((user) => {
    if (!user && isOpen()) close();
  });
  window.KavoronLichtUI = {
    open,
    close,
    _S3: S3,
    _set: showTab,
    _edit: editFixture,
    _wizard: addWizard,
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
  rig.manual.identify = null;
  root.classList.remove('on');
  document.body.classList.remove('li-open');
  leaveOverlay();
}
