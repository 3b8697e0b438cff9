/*
 * Translates one description of a file dialog into the command lines of two dialog programs. Both
 * are asked to put several chosen paths on separate lines.
 */
import type { FileDialogOptions } from '../Dialogs.ts';

export interface FileDialog extends FileDialogOptions {
  isSave: boolean;
  isFolder: boolean;
  isMultiple: boolean;
}

/** For the file dialog of GNOME and its relatives. */
export function zenityArguments(dialog: FileDialog): string[] {
  const { title, defaultPath, filters = [], isSave, isFolder, isMultiple } = dialog;
  return [
    '--file-selection',
    ...(title ? [`--title=${title}`] : []),
    ...(defaultPath ? [`--filename=${defaultPath}`] : []),
    ...(isSave ? ['--save', '--confirm-overwrite'] : []),
    ...(isFolder ? ['--directory'] : []),
    ...(isMultiple ? ['--multiple', '--separator=\n'] : []),
    ...filters.map(({ name, extensions }) => `--file-filter=${name} | ${patterns(extensions)}`),
  ];
}

/** For the file dialog of KDE. */
export function kdialogArguments(dialog: FileDialog): string[] {
  // The path is given by position, before the filter. Without a default, the filter would move
  // into its place.
  const { title, defaultPath = '.', filters = [], isSave, isFolder, isMultiple } = dialog;
  // Saving wins over choosing a folder if both are set.
  const kind = isSave ? '--getsavefilename' : isFolder ? '--getexistingdirectory' : '--getopenfilename';
  const filter = filters.map(({ name, extensions }) => `${name} (${patterns(extensions)})`).join('\n');
  return [
    ...(title ? ['--title', title] : []),
    ...(isMultiple && !isFolder ? ['--multiple', '--separate-output'] : []),
    kind,
    defaultPath,
    ...(filter && !isFolder ? [filter] : []),
  ];
}

/**
 * Joins the patterns with spaces: `png` and `jpg` become `*.png *.jpg`, while `*` stays as it is
 * and matches names without an extension, too.
 */
function patterns(extensions: string[]): string {
  return extensions.map(extension => (extension === '*' ? '*' : `*.${extension}`)).join(' ');
}
