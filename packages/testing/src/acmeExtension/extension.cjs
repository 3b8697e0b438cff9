/**
 * Registers a provider with simulated engines, clusters and machines, whose states live in
 * variables and whose shell, log lines and failures are scripted here. Activation creates the
 * provider first, since its lifecycle, installation checks and connection factories are all
 * attached to it. A factory reads the submitted parameters, may wait or fail depending on the
 * name, and then registers a connection that keeps a status of its own. What is registered goes
 * into the context's subscriptions, apart from the provider's lifecycle and installation.
 */
const { join } = require('node:path');
const {
  EventEmitter,
  commands,
  configuration,
  context: contextValues,
  provider: providers,
  window,
} = require('@velkor-desktop/api');
const { registerAccounts } = require('./registerAccounts.cjs');
const { registerCliTools } = require('./registerCliTools.cjs');
const { registerDialogs } = require('./registerDialogs.cjs');
const { registerSwitch } = require('./registerSwitch.cjs');
const { registerWebview } = require('./registerWebview.cjs');

/** What lasts until the command `acme.finish`. */
const lasting = new Set();

/**
 * The promise stays pending until `acme.finish` calls the stored `resolve` or the token is
 * cancelled. After a cancellation `resolve` remains in the set, but calling it then has no effect,
 * because a promise settles only once.
 */
function last(token) {
  const { promise, resolve, reject } = Promise.withResolvers();
  lasting.add(resolve);
  token?.onCancellationRequested(() => reject(new Error('Execution cancelled')));
  return promise;
}

/** A shell that repeats every line and ends with "exit". */
function openShell() {
  const [data, error, end] = [new EventEmitter(), new EventEmitter(), new EventEmitter()];
  let line = '';
  // The first prompt waits until the caller has the returned object and can listen to `onData`;
  // fired at once, it would reach nobody.
  setImmediate(() => data.fire({ data: 'acme> ' }));
  return {
    onData: data.event,
    onError: error.event,
    onEnd: end.event,
    write: text => {
      data.fire({ data: text.replace('\r', '\r\n') });
      // Input may come key by key, so it is collected until a piece ends with a carriage return:
      // "h", "i" and "\r" give the command "hi".
      line += text;
      if (!line.endsWith('\r')) return;
      const command = line.trim();
      line = '';
      if (command === 'exit') end.fire();
      else data.fire({ data: `You said ${command}\r\nacme> ` });
    },
    resize: () => {},
    close: () => {},
  };
}

exports.activate = context => {
  context.subscriptions.push(
    ...registerAccounts(),
    ...registerCliTools(context.storagePath),
    ...registerDialogs(),
    ...registerSwitch(),
    ...registerWebview(),
  );
  const acme = providers.createProvider({
    id: 'acme',
    name: 'Acme',
    status: 'not-installed',
    version: '1.0.0',
    emptyConnectionMarkdownDescription: 'Acme brings **engines**, clusters and machines.',
  });
  acme.updateWarnings([{ name: 'Memory', details: 'There is little memory left' }]);
  context.subscriptions.push(acme);

  // Provider status as the lifecycle reports it; `become` changes it together with the provider's
  // own, so that the two agree.
  let status = acme.status;
  const become = next => {
    status = next;
    acme.updateStatus(next);
  };
  acme.registerLifecycle({
    start: async ({ log }) => {
      log.log('Starting Acme\n');
      become('started');
    },
    stop: async ({ log }) => {
      log.log('Stopping Acme\n');
      become('stopped');
    },
    status: () => status,
  });

  context.subscriptions.push(
    commands.registerCommand('acme.greet', ({ name }) => window.showInformationMessage(`Hello ${name}`)),
    commands.registerCommand('acme.check', () => {
      contextValues.setValue('cpus', 4, 'onboarding');
      contextValues.setValue('isReady', true, 'onboarding');
    }),
    commands.registerCommand('acme.finish', () => {
      for (const finish of lasting) finish();
      lasting.clear();
    }),
  );

  acme.registerInstallation({
    preflightChecks: () => [
      { title: 'Disk space', execute: async () => ({ successful: true }) },
      {
        title: 'Virtualisation',
        // The setting is read at each execution, so a change counts at the next check without
        // registering anything again.
        execute: async () =>
          configuration.getConfiguration('acme').get('isVirtualisationOn')
            ? { successful: true }
            : {
                successful: false,
                description: 'Virtualisation is off',
                docLinks: [{ title: 'Switch it on', url: 'https://acme.example/virtualisation' }],
              },
      },
    ],
    install: async () => become('installed'),
  });

  // The `status` in here hides the provider's: stopping one connection leaves the provider and
  // other connections as they are.
  const addConnection = (type, name, values = {}) => {
    let status = 'started';
    const connection = {
      name,
      status: () => status,
      lifecycle: {
        start: async ({ log }) => {
          log.log(`Starting ${name}\n`);
          status = 'started';
        },
        stop: async ({ log }) => {
          log.log(`Stopping ${name}\n`);
          // Thrown before the status changes, so this connection still reports "started" after the
          // failed stop.
          if (name === 'stubborn') throw new Error(`${name} does not stop`);
          status = 'stopped';
        },
        // `registration` is assigned further down, which works because this runs only after the
        // connection has been registered.
        delete: async () => registration.dispose(),
        ...(type !== 'vm' && {
          edit: async (_context, changes, logger) => {
            logger.log(`Changing ${JSON.stringify(changes)}\n`);
            for (const [id, value] of Object.entries(changes)) {
              // The configuration is already that of `acme`, so the prefix goes: `acme.cpus` is
              // stored as `cpus`, for this connection only.
              await configuration.getConfiguration('acme', connection).update(id.replace('acme.', ''), value);
            }
          },
        }),
      },
      ...(type === 'container' && {
        type: 'docker',
        endpoint: { socketPath: join(context.storagePath, `${name}.sock`) },
        vmType: 'box',
      }),
      ...(type === 'kubernetes' && { endpoint: { apiURL: `https://${name}.acme.example:6443` } }),
      ...(type !== 'kubernetes' && { shellAccess: { open: openShell } }),
    };
    const register = {
      container: 'registerContainerProviderConnection',
      kubernetes: 'registerKubernetesProviderConnection',
      vm: 'registerVmProviderConnection',
    }[type];
    const registration = acme[register](connection);
    context.subscriptions.push(registration);
    const settings = configuration.getConfiguration('acme', connection);
    return Promise.all(Object.entries(values).map(([key, value]) => settings.update(key, value)));
  };

  const createFactory = (type, prefix, creationDisplayName) => ({
    creationDisplayName,
    creationButtonTitle: 'Create new',
    create: async (parameters, logger, token) => {
      const name = parameters[`acme.${prefix}.name`];
      logger.log(`Creating ${name}\n`);
      logger.warn('This takes a while\n');
      // Waits before anything is registered, so a cancelled creation rejects here and leaves no
      // connection behind.
      if (name.startsWith('lasting')) await last(token);
      if (name === 'broken') throw new Error('The machine is broken');
      const values = type === 'container' && {
        cpus: Number(parameters['acme.engine.cpus']),
        cpusUsage: 30,
        channel: parameters['acme.engine.channel'],
      };
      // Other types than containers have `false` as values, which a default parameter wouldn't
      // replace; hence the empty object.
      await addConnection(type, name, values || {});
      become('started');
      logger.log(`Created ${name}\n`);
    },
  });
  const auditor = {
    auditItems: async parameters => {
      // One auditor serves all three factories, so it finds the name by the end of its id,
      // whatever the prefix.
      const names = Object.entries(parameters).filter(([id]) => id.endsWith('.name'));
      const records = names.flatMap(([, name]) => {
        if (!name) return [{ type: 'error', record: 'A name is needed' }];
        // A name of 20 characters passes, one of 21 gets the warning.
        return name.length > 20 ? [{ type: 'warning', record: 'This is a long name' }] : [];
      });
      return { records };
    },
  };
  context.subscriptions.push(
    acme.setContainerProviderConnectionFactory(createFactory('container', 'engine', 'Acme engine'), auditor),
    acme.setKubernetesProviderConnectionFactory(
      createFactory('kubernetes', 'cluster', 'Acme cluster'),
      auditor,
    ),
    acme.setVmProviderConnectionFactory(createFactory('vm', 'machine', 'Acme machine'), auditor),
  );
};
