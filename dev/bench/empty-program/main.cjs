// The same host as our program's, with an empty page in place of the main one: the same wishes to the web engine
// (src/main/system/web-engine.ts) and the same loading screen, so that only our page and its start are measured.
const { join } = require('node:path');
const { app, BrowserWindow } = require('electron');

for (const name of ['enable-gpu-rasterization', 'enable-zero-copy', 'ignore-gpu-blocklist']) {
  app.commandLine.appendSwitch(name);
}

app.whenReady().then(() => {
  const splash = new BrowserWindow({
    width: 420,
    height: 520,
    frame: false,
    transparent: true,
    resizable: false,
  });
  splash.loadFile(join(__dirname, '../../../out/renderer/splash/index.html'));
  new BrowserWindow({ width: 1280, height: 820, show: false }).loadFile(join(__dirname, 'index.html'));
});
