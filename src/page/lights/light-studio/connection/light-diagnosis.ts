/** What those who help with an adapter need to know of it. */
import { t } from '../../../core/text';
import { lights } from '../light-studio-state';

export function lightDiagnosis(): string {
  const { status, cfg, usbDiag } = lights();
  const report = {
    kavoron: window.KAVORON_CHANGELOG?.[0]?.version ?? '',
    status,
    iface: cfg.iface.type,
    device: usbDiag() ?? t('noch nicht verbunden'),
  };
  return JSON.stringify(report, null, 2);
}
