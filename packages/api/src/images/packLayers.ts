import { Pacer } from '../events/Pacer.ts';
import type {
  FilesystemNodeInfo,
  FilesystemTreeInfo,
  ImageFile,
  ImageFilesystemLayer,
  ImageFilesystemLayers,
} from '../image-files.ts';

type PackedTree = [name: string, size: number, root: number];

interface PackedLayers {
  layers: (Omit<ImageFilesystemLayer, 'files' | 'layerTree' | 'stackTree'> & {
    layerTree: PackedTree;
    stackTree: PackedTree;
  })[];
  /** Of the nodes, with a slash between them. */
  names: string;
  /** For each node the place of its file, its flags, its size, and the number and places of its children. */
  nodes: number[];
  /** For each file its type, mode, owner, group, size, and the places of its times and of what is around its name. */
  files: number[];
  /** What stands before and after the names of files in their paths. */
  surroundings: [before: string, after: string][];
  links: Record<number, string>;
  times: number[][];
}

const TYPES = ['file', 'directory', 'symlink'] as const;
const NO_FILE = -1;
const FILE_FIELDS = 7;
const DIRECTORY = 1;
const HIDDEN = 2;

/**
 * The layers of an image as a text for the way to the page. There can be hundreds of thousands of files: written as records
 * they would take many times as long. The trees hold all files, and go on sharing what is the same in them.
 */
export async function packLayers({ layers }: ImageFilesystemLayers): Promise<string> {
  const names: string[] = [];
  const packed: PackedLayers = {
    layers: [],
    names: '',
    nodes: [],
    files: [],
    surroundings: [],
    links: {},
    times: [],
  };
  const pacer = new Pacer();
  const nodePlaces = new Map<FilesystemNodeInfo, number>();
  const filePlaces = new Map<ImageFile, number>();
  const timePlaces = new Map<string, number>();
  const surroundingPlaces = new Map<string, number>();

  const addTimes = ({ ctime, atime, mtime }: ImageFile): number => {
    const times = [ctime, atime, mtime].map(Number);
    const key = times.join();
    const place = timePlaces.get(key) ?? packed.times.push(times) - 1;
    timePlaces.set(key, place);
    return place;
  };

  const addSurroundings = (path: string, name: string): number => {
    const start = path.lastIndexOf(name);
    const before = path.slice(0, start);
    const after = path.slice(start + name.length);
    const key = `${before}\0${after}`;
    const place = surroundingPlaces.get(key) ?? packed.surroundings.push([before, after]) - 1;
    surroundingPlaces.set(key, place);
    return place;
  };

  const addFile = (file: ImageFile, name: string): number => {
    const known = filePlaces.get(file);
    if (known !== undefined) return known;
    const place = filePlaces.size;
    const { path, type, mode, uid, gid, size, linkPath } = file;
    const places = [addTimes(file), addSurroundings(path, name)] as const;
    packed.files.push(TYPES.indexOf(type), mode, uid, gid, size, ...places);
    if (linkPath !== undefined) packed.links[place] = linkPath;
    filePlaces.set(file, place);
    return place;
  };

  const writeNode = (node: FilesystemNodeInfo, children: readonly number[]): number => {
    // The root alone is called by a slash.
    const name = node.name.replace('/', '');
    const flags = (node.isDirectory ? DIRECTORY : 0) | (node.hidden ? HIDDEN : 0);
    packed.nodes.push(node.data ? addFile(node.data, name) : NO_FILE, flags, node.size, children.length);
    for (const child of children) packed.nodes.push(child);
    const place = names.push(name) - 1;
    nodePlaces.set(node, place);
    return place;
  };

  /** The children come before their folder. */
  const addFolder = async (folder: FilesystemNodeInfo): Promise<number> => {
    const children: number[] = [];
    for (const node of folder.children.values()) {
      if (pacer.isDue) await pacer.pause();
      const isLeaf = node.children.size === 0;
      children.push(nodePlaces.get(node) ?? (isLeaf ? writeNode(node, []) : await addFolder(node)));
    }
    return writeNode(folder, children);
  };

  const addTree = async ({ name, size, root }: FilesystemTreeInfo): Promise<PackedTree> => [
    name,
    size,
    nodePlaces.get(root) ?? (await addFolder(root)),
  ];

  for (const { files: _, layerTree, stackTree, ...layer } of layers) {
    packed.layers.push({
      ...layer,
      layerTree: await addTree(layerTree),
      stackTree: await addTree(stackTree),
    });
  }
  packed.names = names.join('/');
  return JSON.stringify(packed);
}

/** Takes a text of `packLayers`. */
export function unpackLayers(text: string): ImageFilesystemLayers {
  const packed: PackedLayers = JSON.parse(text);
  const times = packed.times.map(([ctime = 0, atime = 0, mtime = 0]) => ({
    ctime: new Date(ctime),
    atime: new Date(atime),
    mtime: new Date(mtime),
  }));
  const noTimes = { ctime: new Date(0), atime: new Date(0), mtime: new Date(0) };

  const files: ImageFile[] = [];
  /** Each file comes with the first node that has it. */
  const readFile = (name: string): ImageFile => {
    const place = files.length;
    const start = place * FILE_FIELDS;
    const [type = 0, mode = 0, uid = 0, gid = 0, size = 0, time = 0, surrounding = 0] = packed.files.slice(
      start,
      start + FILE_FIELDS,
    );
    const [before, after] = packed.surroundings[surrounding] ?? ['', ''];
    const path = before + name + after;
    const file = { path, type: TYPES[type] ?? 'file', mode, uid, gid, size, ...(times[time] ?? noTimes) };
    const linkPath = packed.links[place];
    return linkPath === undefined ? file : { ...file, linkPath };
  };

  let next = 0;
  const nodes: FilesystemNodeInfo[] = [];
  const noChildren: FilesystemNodeInfo['children'] = new Map();
  for (const name of packed.names.split('/')) {
    const [file = NO_FILE, flags = 0, size = 0, count = 0] = packed.nodes.slice(next, next + 4);
    next += 4;
    const children = packed.nodes.slice(next, next + count).flatMap(place => nodes[place] ?? []);
    next += count;
    if (file === files.length) files.push(readFile(name));
    nodes.push({
      name: name || '/',
      data: files[file],
      isDirectory: (flags & DIRECTORY) !== 0,
      children: count > 0 ? new Map(children.map(child => [child.name, child])) : noChildren,
      size,
      hidden: (flags & HIDDEN) !== 0,
    });
  }

  const toTree = ([name, size, place]: PackedTree): FilesystemTreeInfo => {
    const root = nodes[place];
    if (!root) throw new Error('The file tree of an image has no root');
    return { name, size, root };
  };
  return {
    layers: packed.layers.map(({ layerTree, stackTree, ...layer }) => ({
      ...layer,
      layerTree: toTree(layerTree),
      stackTree: toTree(stackTree),
    })),
  };
}
