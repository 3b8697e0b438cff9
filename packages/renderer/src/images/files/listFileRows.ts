import type { FilesystemNodeInfo } from '@velkor-desktop/core-api/image-files';

/** One line of a file tree. */
export interface FileRow {
  node: FilesystemNodeInfo;
  depth: number;
}

/**
 * What is in a folder, with what is in the open ones below it.
 * @param isWhole also what a layer deletes
 */
export function listFileRows(
  folder: FilesystemNodeInfo,
  open: ReadonlySet<FilesystemNodeInfo>,
  isWhole: boolean,
  depth = 0,
  rows: FileRow[] = [],
): FileRow[] {
  for (const node of folder.children.values()) {
    if (node.hidden && !isWhole) continue;
    rows.push({ node, depth });
    if (open.has(node)) listFileRows(node, open, isWhole, depth + 1, rows);
  }
  return rows;
}
