/** The editor of the light show, which covers the window. It is loaded when it is opened for the first time. */
import { paneConn } from './connection-pane';
import { paneFx } from './fixture-list';
import { buildWindow, draw, root } from './light-studio-window';
import { planStage } from './plan-stage';
import { paneRoom } from './room-pane';
import { roomStage } from './room-stage';
import { paneShow } from './show-pane';

export function open(): void {
  if (!root.isConnected) {
    buildWindow({
      panes: { show: paneShow, fx: paneFx, room: paneRoom, conn: paneConn },
      stages: { '3d': roomStage, top: planStage },
    });
  }
  root.classList.add('on');
  document.body.classList.add('li-open');
  draw();
}
