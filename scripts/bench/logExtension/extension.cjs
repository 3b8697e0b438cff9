/**
 * Registers a command that reads a container's log and resolves when its 'end' event arrives.
 */
const { commands, containerEngine } = require('@velkor-desktop/api');

exports.activate = () => {
  commands.registerCommand('bench.readLog', (engineId, id) => {
    return new Promise(resolve =>
      containerEngine.logsContainer(engineId, id, event => event === 'end' && resolve()),
    );
  });
};
