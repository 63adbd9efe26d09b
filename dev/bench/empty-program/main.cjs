// The least that a program can do: a window with an empty page, against which our own start is measured.
const { app, BrowserWindow } = require('electron');

app.whenReady().then(() => new BrowserWindow({ show: false }).loadFile('index.html'));
