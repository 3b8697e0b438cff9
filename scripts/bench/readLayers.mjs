import { once } from 'node:events';
import { get } from 'node:http';
import { entries } from 'tar';

/** Reads and parses the layers of an engine's image, as an extension does that looks into images. */
export async function readLayers(socketPath, image) {
  const request = get({ socketPath, path: `/images/${encodeURIComponent(image)}/get`, agent: false });
  const [response] = await once(request, 'response');
  const layers = [];
  for await (const entry of entries(response)) {
    if (!entry.path.endsWith('layer.tar')) continue;
    const files = [];
    for await (const file of entries(entry.body)) files.push(toFile(file));
    layers.push({ id: entry.path, createdBy: '', files });
  }
  return layers;
}

function toFile({ path, mode, uid, gid, mtime, size, type }) {
  const times = { ctime: mtime, atime: mtime, mtime };
  return { path, mode, uid, gid, ...times, size, type: type === 'Directory' ? 'directory' : 'file' };
}
