/**
 * Builds a webview panel whose page loads its script and style from the media folder, and adds
 * commands to reveal and rename it. Each greeting from the page is answered, together with whether
 * the panel was visible at the last view state event.
 */
const { join } = require('node:path');
const { Uri, commands, window } = require('@velkor-desktop/api');

const FOLDER = join(__dirname, 'media');

/** A page that keeps a note, has its greetings answered, and shows where it can't get at. */
exports.registerWebview = () => {
  const panel = window.createWebviewPanel('acme.board', 'Acme board');
  const { webview } = panel;
  const address = name => webview.asWebviewUri(Uri.file(join(FOLDER, name)));
  const policy = `default-src 'none'; script-src ${webview.cspSource}; style-src ${webview.cspSource}`;
  // Replaces the whole document. The head holds either the policy or an inline style, because a
  // style-src of cspSource alone would block that style.
  const show = (title, head) => {
    webview.html = `<!doctype html>
<html lang="en">
  <head>
    ${head}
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
  show('Acme board', `<meta http-equiv="Content-Security-Policy" content="${policy}">`);
  // Stays false until the first view state event arrives.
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
      // What the page has for an application without themes.
      show(title, '<style>:root { --kx-content-text: none; }</style>');
    }),
  ];
};
