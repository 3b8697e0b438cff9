import { EventLoopYielder } from '../events/EventLoopYielder.ts';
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
  /** For each node its flags, and after them what they don't tell: the place of its file, its size, where its children are. */
  nodes: number[];
  /** For each file the place of its kind, and its size. */
  files: number[];
  kinds: FileKind[];
  links: Record<number, string>;
}

/** What many files have in common. */
interface FileKind {
  type: ImageFile['type'];
  mode: number;
  uid: number;
  gid: number;
  times: number[];
  /** What stands before and after the name in the path. */
  path: [before: string, after: string];
}

const NO_FILE = -1;
const DIRECTORY = 1;
const HIDDEN = 2;
/** The node's file is the one after the last new one. */
const NEXT_FILE = 4;
const SIZE_OF_FILE = 8;
const LEAF = 16;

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
    kinds: [],
    links: {},
  };
  const yielder = new EventLoopYielder();
  const nodePlaces = new Map<FilesystemNodeInfo, number>();
  const filePlaces = new Map<ImageFile, number>();
  const kindPlaces = new Map<string, number>();

  let lastKind = 0;

  const addKind = (file: ImageFile, name: string): number => {
    const { path, type, mode, uid, gid } = file;
    const start = path.lastIndexOf(name);
    const kind: FileKind = {
      ...{ type, mode, uid, gid },
      times: [file.ctime.getTime(), file.atime.getTime(), file.mtime.getTime()],
      path: [path.slice(0, start), path.slice(start + name.length)],
    };
    // Most files are of the same kind as the one before, and texts take long to compare with all.
    const last = packed.kinds[lastKind];
    if (last && isSameKind(last, kind)) return lastKind;
    const key = JSON.stringify(kind);
    lastKind = kindPlaces.get(key) ?? packed.kinds.push(kind) - 1;
    kindPlaces.set(key, lastKind);
    return lastKind;
  };

  const addFile = (file: ImageFile, name: string): number => {
    const place = filePlaces.size;
    packed.files.push(addKind(file, name), file.size);
    if (file.linkPath !== undefined) packed.links[place] = file.linkPath;
    filePlaces.set(file, place);
    return place;
  };

  /** Files that were added one after the other are one run: its first place and its length. */
  const writeChildren = (children: readonly number[]): void => {
    const runs = packed.nodes.push(0) - 1;
    let end: number | undefined;
    for (const child of children) {
      if (child === end) {
        const length = packed.nodes.length - 1;
        packed.nodes[length] = (packed.nodes[length] ?? 0) + 1;
      } else {
        packed.nodes.push(child, 1);
        packed.nodes[runs] = (packed.nodes[runs] ?? 0) + 1;
      }
      end = child + 1;
    }
  };

  const writeNode = (node: FilesystemNodeInfo, children: readonly number[]): number => {
    // The root alone is called by a slash.
    const name = node.name.replace('/', '');
    const { data, size, isDirectory, hidden } = node;
    const known = data ? filePlaces.get(data) : NO_FILE;
    if (data && known === undefined) addFile(data, name);
    const isSizeOfFile = size === (data?.size ?? 0);
    packed.nodes.push(
      (isDirectory ? DIRECTORY : 0) |
        (hidden ? HIDDEN : 0) |
        (known === undefined ? NEXT_FILE : 0) |
        (isSizeOfFile ? SIZE_OF_FILE : 0) |
        (children.length === 0 ? LEAF : 0),
    );
    if (known !== undefined) packed.nodes.push(known);
    if (!isSizeOfFile) packed.nodes.push(size);
    if (children.length > 0) writeChildren(children);
    const place = names.push(name) - 1;
    nodePlaces.set(node, place);
    return place;
  };

  /** The children come before their folder. */
  const addFolder = async (folder: FilesystemNodeInfo): Promise<number> => {
    const children: number[] = [];
    for (const node of folder.children.values()) {
      if (yielder.isDue) await yielder.yield();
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

function isSameKind(first: FileKind, second: FileKind): boolean {
  return (
    first.mode === second.mode &&
    first.type === second.type &&
    first.uid === second.uid &&
    first.gid === second.gid &&
    first.times.every((time, index) => time === second.times[index]) &&
    first.path.every((part, index) => part === second.path[index])
  );
}

/** Takes a text of `packLayers`. */
export function unpackLayers(text: string): ImageFilesystemLayers {
  const packed: PackedLayers = JSON.parse(text);
  const kinds = packed.kinds.map(({ times: [ctime = 0, atime = 0, mtime = 0], ...kind }) => ({
    ...kind,
    ...{ ctime: new Date(ctime), atime: new Date(atime), mtime: new Date(mtime) },
  }));

  const files: ImageFile[] = [];
  const readNextFile = (name: string): void => {
    const place = files.length;
    const kind = kinds[packed.files[2 * place] ?? 0];
    if (!kind) throw new Error(`The file ${name} of an image has no kind`);
    const [before, after] = kind.path;
    const file: ImageFile = { ...kind, path: before + name + after, size: packed.files[2 * place + 1] ?? 0 };
    const linkPath = packed.links[place];
    if (linkPath !== undefined) file.linkPath = linkPath;
    files.push(file);
  };

  let next = 0;
  const readNumber = (): number => packed.nodes[next++] ?? 0;
  const nodes: FilesystemNodeInfo[] = [];
  const noChildren: FilesystemNodeInfo['children'] = new Map();
  const readChildren = (): FilesystemNodeInfo['children'] => {
    const children = new Map<string, FilesystemNodeInfo>();
    for (let runs = readNumber(); runs > 0; runs--) {
      const start = readNumber();
      const end = start + readNumber();
      for (const child of nodes.slice(start, end)) children.set(child.name, child);
    }
    return children;
  };
  for (const name of packed.names.split('/')) {
    const flags = readNumber();
    if (flags & NEXT_FILE) readNextFile(name);
    const data = flags & NEXT_FILE ? files.at(-1) : files[readNumber()];
    nodes.push({
      name: name || '/',
      data,
      isDirectory: (flags & DIRECTORY) !== 0,
      size: flags & SIZE_OF_FILE ? (data?.size ?? 0) : readNumber(),
      children: flags & LEAF ? noChildren : readChildren(),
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
