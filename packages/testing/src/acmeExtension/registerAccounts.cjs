/**
 * Registers two account providers and a command that signs in on demand. The first provider keeps
 * its sessions in a closure variable and announces changes through an emitter; the second has no
 * sessions and rejects each attempt to make one. The requests at the end leave out createIfNone,
 * and their promises are not awaited.
 */
const { EventEmitter, authentication, commands, window } = require('@velkor-desktop/api');

/** A service that everybody gets an account with, one that nobody does, and someone who waits for the first. */
exports.registerAccounts = () => {
  const changed = new EventEmitter();
  let sessions = [];
  const provider = {
    onDidChangeSessions: changed.event,
    getSessions: async () => sessions,
    createSession: async scopes => {
      const id = String(Date.now());
      const session = {
        id,
        accessToken: 'token',
        account: { id: 'ada', label: 'ada_l@acme.example' },
        scopes,
      };
      // Replaced before the event fires, so a listener that calls getSessions at once finds the
      // new session.
      sessions = [...sessions, session];
      changed.fire({ added: [session] });
      return session;
    },
    removeSession: async id => {
      sessions = sessions.filter(session => session.id !== id);
      changed.fire({});
    },
  };
  // The spread shares the change event and removeSession; the two methods below take the place of
  // the others.
  const closed = {
    ...provider,
    getSessions: async () => [],
    createSession: () => Promise.reject(new Error('Nobody gets in')),
  };
  const registrations = [
    authentication.registerAuthenticationProvider('acme-id', 'Acme ID', provider, {
      images: { icon: './icon.svg' },
    }),
    authentication.registerAuthenticationProvider('acme-closed', 'Closed', closed),
    commands.registerCommand('acme.account', async () => {
      const session = await authentication.getSession('acme-id', ['read'], { createIfNone: true });
      await window.showInformationMessage(session ? `You are ${session.account.label}` : 'Who are you?');
    }),
  ];
  void authentication.getSession('acme-id', ['read']);
  void authentication.getSession('acme-closed', ['read']);
  void authentication.getSession('acme-closed', ['write']);
  return registrations;
};
