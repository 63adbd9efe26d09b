/** What the user's devices look like, and what they are called where they have nothing else to say. */
import type { ConnectDevice } from '../../facades/account';
import { globeIcon, laptopIcon, monitorIcon, phoneIcon, speakerIcon } from '../../ui/markup/icons';
import type { Markup } from '../../ui/markup/markup';

const PLATFORMS: Readonly<Record<ConnectDevice['platform'], readonly [icon: Markup, label: string]>> = {
  windows: [monitorIcon, 'Windows-PC'],
  linux: [monitorIcon, 'Linux'],
  macos: [laptopIcon, 'Mac'],
  android: [phoneIcon, 'Android'],
  ios: [phoneIcon, 'iPhone'],
  web: [globeIcon, 'Browser'],
  echo: [speakerIcon, 'Echo'],
};

type Platform = Pick<ConnectDevice, 'platform'>;

/** A device's platform is what the device says: it may be one that came later. */
const platformOf = ({ platform }: Platform) =>
  Object.hasOwn(PLATFORMS, platform) ? PLATFORMS[platform] : ([globeIcon, 'Gerät'] as const);

export const iconOf = (device: Platform) => platformOf(device)[0];
export const labelOf = (device: Platform) => platformOf(device)[1];
