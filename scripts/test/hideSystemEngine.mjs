import { Socket } from 'node:net';

const SYSTEM_SOCKET = '/var/run/docker.sock';

/**
 * To a process that loads this, no Docker engine answers on the system's own socket: what a test expects mustn't depend on
 * the machine, and the containers of whoever runs the tests are none of their business.
 */
const { connect } = Socket.prototype;
Socket.prototype.connect = function (...args) {
  // Node.js itself hands options and listener over as one list.
  const [options] = [args[0]].flat();
  if (options?.path === SYSTEM_SOCKET) options.path = `${SYSTEM_SOCKET}.hidden`;
  return connect.apply(this, args);
};
