import { expect, it, onTestFinished, vi } from 'vitest';
import type {} from '../src/page/core/windows';
import { launch, signIn } from './launch';

it('plays a sample track from the server through the cache scheme into the analyser', async () => {
  vi.stubEnv('KAVORON_PRACTICE_TONES', '0');
  onTestFinished(() => void vi.unstubAllEnvs());
  const { page } = await launch();
  const main = await page('main');
  await signIn(main);

  const heard = await main.evaluate(async () => {
    const { serverAddress = '' } = window.KavoronConfig ?? {};
    const version = await window.DesktopBridge?.getAppVersion();
    const token = localStorage.getItem('kavoron_auth_token') ?? '';
    const reply = await fetch(`${serverAddress}/api/library`, {
      headers: { Authorization: `Bearer ${token}` },
    });
    const { files } = await reply.json();
    const name = encodeURIComponent(files[0].name);

    const audio = new Audio();
    audio.crossOrigin = 'anonymous';
    audio.src = `kavoron-media://track/1/${name}?token=${token}`;
    const context = new AudioContext();
    const analyser = context.createAnalyser();
    context.createMediaElementSource(audio).connect(analyser);
    analyser.connect(context.destination);
    await audio.play();
    const samples = new Float32Array(analyser.fftSize);
    let loudest = 0;
    for (const deadline = Date.now() + 10_000; loudest < 0.01 && Date.now() < deadline; ) {
      await new Promise((resolve) => setTimeout(resolve, 50));
      analyser.getFloatTimeDomainData(samples);
      loudest = Math.max(loudest, ...samples);
    }
    return { version, loudest, address: location.protocol };
  });

  expect(heard).toEqual({ version: '1.0.0', loudest: expect.any(Number), address: 'file:' });
  expect(heard.loudest).toBeGreaterThan(0.01);
});
