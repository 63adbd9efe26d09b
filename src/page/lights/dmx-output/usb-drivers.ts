import {
  CHANNELS,
  type DmxDriver,
  type Lose,
  type OutputContext,
  openInTime,
  sendOneByOne,
  settled,
} from './dmx-driver';

export const UDMX = { vendorId: 0x16c0, productId: 0x05dc };
/** "Take values for several channels", from the first on. */
const SET_CHANNELS = 2;

export async function openUdmx(device: USBDevice, context: OutputContext, lose: Lose): Promise<DmxDriver> {
  const close = async () => void (await settled(device.close()));
  const open = async () => {
    await device.open();
    if (!device.configuration) await device.selectConfiguration(1);
  };
  await openInTime(open(), close);
  const write = async (frame: Uint8Array) => {
    await device.controlTransferOut(
      { requestType: 'vendor', recipient: 'device', request: SET_CHANNELS, value: CHANNELS, index: 0 },
      frame.slice(),
    );
  };
  return sendOneByOne(context, write, close, lose);
}
