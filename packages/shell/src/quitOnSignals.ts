/** At every signal: Ctrl+C can send several, and one that nobody listens to would cut off a quit that is held. */
export function quitOnSignals(app: { quit(): void }): void {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
    process.on(signal, () => {
      console.log(`Quitting after ${signal}`);
      app.quit();
    });
  }
  // Windows has no signals by which `npm start` could ask.
  process.on('message', message => {
    if (message === 'quit') app.quit();
  });
  // What has started it was killed, which no signal tells here.
  process.on('disconnect', () => app.quit());
}
