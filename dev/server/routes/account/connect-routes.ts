/** What the account's devices play, and their commands to one another. */
import { activeDevice, devicesOf, reportProgram } from '../../people/devices';
import { Refusal, routes } from '../../routing';

export const connectRoutes = routes({
  'POST /api/connect/heartbeat': ({ account, body }) => {
    const self = body.text('device_id');
    if (!self) throw new Refusal('Das Gerät hat keine Kennung');
    const commands = reportProgram(account, body);
    const devices = devicesOf(account).map((device) => ({
      device_id: device.id,
      name: device.name,
      platform: device.platform,
      is_self: device.id === self,
      state: device.playback(),
    }));
    return { devices, active_device_id: activeDevice(account), commands };
  },

  'POST /api/connect/command': ({ account, body }) => {
    const target = devicesOf(account).find(({ id }) => id === body.text('target_device_id'));
    if (!target) throw new Refusal('Das Gerät ist nicht mehr da', 404);
    target.take({ type: body.text('type'), data: { ...(body.record['data'] as object | null) } });
    return {};
  },
});
