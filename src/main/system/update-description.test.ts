import { expect, test } from 'vitest';
import { fetchUpdateInfo } from './update-description';

const addresses = [
  'https://a.example/one.php?platform=windows',
  'https://a.example/two',
  'https://a.example/three',
];

test('takes the first address that describes an update, and asks it past every cache', async () => {
  const asked: string[] = [];
  const found = await fetchUpdateInfo(addresses, async (address) => {
    asked.push(address);
    if (asked.length === 1) return new Response('', { status: 500 });
    return Response.json({
      version_name: '1.2.10',
      url: 'https://a.example/setup.exe',
      size: '2048',
      changelog: '-  Neu: Studio\r\n•Schneller\n  * bleibt \n \n\n* Weg',
    });
  });
  expect(found).toEqual({
    version: '1.2.10',
    url: 'https://a.example/setup.exe',
    size: 2048,
    changes: ['Neu: Studio', 'Schneller', '* bleibt', 'Weg'],
  });
  expect(asked).toEqual([
    expect.stringMatching(/^https:\/\/a\.example\/one\.php\?platform=windows&c=\d+$/),
    expect.stringMatching(/^https:\/\/a\.example\/two\?c=\d+$/),
  ]);
});

test('says for each address why it gave nothing', async () => {
  const failing = async (replies: (() => Response)[]) =>
    fetchUpdateInfo(addresses, async () => (replies.shift() ?? Response.error)()).catch(
      (failure) => failure.message,
    );

  expect(
    await failing([
      () => new Response('', { status: 404 }),
      () => new Response('<?php echo 1;'),
      () => Response.json(['version_name']),
    ]),
  ).toBe('HTTP 404 bei /one.php · Kein JSON bei /two (PHP aktiv?) · Unerwartete Antwort bei /three');
  expect(
    await failing([
      () => {
        throw new Error('net::ERR_FAILED');
      },
      () => new Response(''),
      () => new Response('null'),
    ]),
  ).toBe('net::ERR_FAILED bei /one.php ·  bei /two · Unerwartete Antwort bei /three');
});
