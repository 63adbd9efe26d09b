/** The editor of the light show, which covers the window. It is loaded when it is opened for the first time. */
import { openOverlay } from '../../ui/overlays/overlays';
import { paneConn } from './connection-pane';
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
import { planStage } from './plan-stage';
import { paneRoom } from './room-pane';
import { roomStage } from './room-stage';
import { paneShow } from './show-pane';
import { startLoop, stopLoop } from './studio-loop';
import { lights, S3, studio } from './studio-state';

const stages = { '3d': roomStage, top: planStage };

let leaveOverlay = () => {};

function build(): void {
  buildWindow({
    panes: { show: paneShow, fx: paneFx, room: paneRoom, conn: paneConn },
    stages,
    addFixtures: () => {},
    close,
  });
  lights().on('status', drawStatus);
  window.KavoronLichtUI = {
    ...{ open, close, _S3: S3, _edit: editFixture, _wizard: () => {} },
    _set: showTab,
  };
}

export function open(): void {
  if (!root.isConnected) build();
  if (!root.classList.contains('on')) {
    root.classList.add('on');
    document.body.classList.add('li-open');
    // The player's own keys go on working.
    leaveOverlay = openOverlay(root, close, { fillsWindow: true, blocksPage: false });
  }
  draw();
  startLoop({ draw: (time) => stages[studio.view].draw(time), readOut: () => {} });
}

function close(): void {
  closeModal();
  stopLoop();
  endTrials();
  Object.assign(lights().manual, { identify: null, flash: false, strobe: false, fog: false });
  root.classList.remove('on');
  document.body.classList.remove('li-open');
  leaveOverlay();
}
