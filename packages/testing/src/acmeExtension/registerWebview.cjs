const { join } = require('node:path');
const { Uri, commands, window } = require('@velkor-desktop/api');

const FOLDER = join(__dirname, 'media');

/** A page that keeps a note, has its greetings answered, and shows where it can't get at. */
exports.registerWebview = () => {
  const panel = window.createWebviewPanel('acme.board', 'Acme board');
  const { webview } = panel;
  const address = name => webview.asWebviewUri(Uri.file(join(FOLDER, name)));
  const show = title => {
    webview.html = `<!doctype html>
<html lang="en">
  <head>
    <meta http-equiv="Content-Security-Policy" content="default-src 'none'; script-src ${webview.cspSource}; style-src ${webview.cspSource} 'unsafe-inline'">
    <link rel="stylesheet" href="${address('board.css')}">
  </head>
  <body>
    <h1>${title}</h1>
    <label>Note <input id="note"></label>
    <button id="greet">Greet the extension</button>
    <output id="answer"></output>
    <script src="${address('board.js')}"></script>
  </body>
</html>`;
  };
  show('Acme board');
  let isSeen = false;
  panel.onDidChangeViewState(({ webviewPanel }) => {
    isSeen = webviewPanel.visible;
  });
  webview.onDidReceiveMessage(({ greeting }) =>
    webview.postMessage({ answer: `You said ${greeting}`, isSeen }),
  );
  return [
    commands.registerCommand('acme.openBoard', () => panel.reveal()),
    commands.registerCommand('acme.renameBoard', title => {
      panel.title = title;
      show(title);
    }),
  ];
};
