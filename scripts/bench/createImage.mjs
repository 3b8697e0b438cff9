/** An image of what the command leaves behind. */
export async function createImage(engine, name, command) {
  const id = await engine.docker('run', '--detach', 'busybox', 'sh', '-c', command);
  await engine.docker('wait', id);
  await engine.docker('commit', id, name);
}
