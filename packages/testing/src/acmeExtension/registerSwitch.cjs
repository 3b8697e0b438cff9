/**
 * Mirrors two settings into the interface: a switch, as a status bar item and a context value, and
 * a socket choice, as a list of options. Both are shown once at registration and again when a
 * change event names them. The turn command flips the switch through the same configuration object
 * that show reads.
 */
const { StatusBarAlignRight, commands, configuration, context, window } = require('@velkor-desktop/api');

/** A setting that the extension itself changes, and what follows it; and the choice for Docker's own tools. */
exports.registerSwitch = () => {
  const settings = configuration.getConfiguration('acme.settings');
  const item = window.createStatusBarItem(StatusBarAlignRight, 10);
  item.command = 'acme.turn';
  item.iconClass = 'fas fa-power-off';
  const show = () => {
    const isOn = Boolean(settings.get('switch'));
    item.text = isOn ? 'Acme is on' : 'Acme is off';
    item.tooltip = isOn ? 'Turn Acme off' : 'Turn Acme on';
    context.setValue('acme.isOn', isOn);
  };
  const showSocket = () => {
    // An unset socket counts as 'system', so the list then has that entry selected.
    const chosen = configuration.getConfiguration('acme', 'DockerCompatibility').get('socket') ?? 'system';
    const choices = ['acme', 'system'].map(value => ({ label: value, value, selected: value === chosen }));
    context.setValue('acme.socket', choices, 'DockerCompatibility');
  };
  show();
  showSocket();
  item.show();
  return [
    item,
    configuration.onDidChangeConfiguration(event => {
      if (event.affectsConfiguration('acme.settings.switch')) show();
      if (event.affectsConfiguration('acme.socket', 'DockerCompatibility')) showSocket();
    }),
    commands.registerCommand('acme.turn', async () => {
      await settings.update('switch', !settings.get('switch'));
      // Listeners hear only of what others change.
      show();
    }),
  ];
};
