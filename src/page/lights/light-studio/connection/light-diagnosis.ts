/** What those who help with an adapter need to know of it. */
import { t } from '../../../core/text';
import { output } from '../../light-show/lamp-output';
import { rig } from '../../light-show/show-rig';

export function lightDiagnosis(): string {
  const report = {
    kavoron: window.KAVORON_CHANGELOG?.[0]?.version ?? '',
    status: output.status,
    iface: rig.settings.iface.type,
    device: output.usbDiag() ?? t('noch nicht verbunden'),
  };
  return JSON.stringify(report, null, 2);
}
