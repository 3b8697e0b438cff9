/**
 * Addresses and URL schemes of the Docker engine's socket on Unix and Windows.
 */
export const UNIX_SCHEME = 'unix://';
export const NPIPE_SCHEME = 'npipe://';
export const UNIX_SOCKET_PATH = '/var/run/docker.sock';
export const WINDOWS_NPIPE = '//./pipe/docker_engine';
