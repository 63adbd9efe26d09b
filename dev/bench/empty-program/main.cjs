// The least that a program can do: a window with an empty page, against which our own start is measured.
const { join } = require('node:path');
const { app, BrowserWindow } = require('electron');

app.whenReady().then(() => new BrowserWindow({ show: false }).loadFile(join(__dirname, 'index.html')));
