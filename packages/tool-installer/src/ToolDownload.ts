import { existsSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { env, window } from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { unlessNoItem } from '@velkor-desktop/system/unlessNoItem';
import { deleteFile } from './deleteProgram.ts';
import { downloadReleaseAsset, type ProgramSource } from './downloadReleaseAsset.ts';
import { removeVersionPrefix, type ToolRelease } from './ToolRelease.ts';

export interface DownloadableTool {
  /** The program's file name, on Windows without its ending. */
  name: string;
  displayName: string;
  /** The newest one first. */
  getLatestReleases(): Promise<ToolRelease[]>;
  findProgram(release: ToolRelease): Promise<ProgramSource>;
}

/** The copy of a tool that an extension keeps in its own storage folder. */
export class ToolDownload {
  /** Where it lies once it is downloaded. */
  readonly path: string;

  constructor(
    private readonly tool: DownloadableTool,
    private readonly storagePath: string,
  ) {
    this.path = join(this.getExtensionStorageBin(), env.isWindows ? `${tool.name}.exe` : tool.name);
  }

  /** The folder that it lies in. */
  getExtensionStorageBin(): string {
    return resolve(this.storagePath, 'bin');
  }

  /** The copy's path; nothing when it isn't downloaded. */
  getStoragePath(): string | undefined {
    return existsSync(this.path) ? this.path : undefined;
  }

  async getLatestVersionAsset(): Promise<ToolRelease | undefined> {
    const [latest] = await this.tool.getLatestReleases();
    return latest;
  }

  /** Lets the user choose between the newest releases, without the one that is installed. The user may choose none. */
  async promptUserForVersion(currentVersion?: string): Promise<ToolRelease | undefined> {
    const releases = await this.tool.getLatestReleases();
    return unlessNoItem(
      window.showQuickPick(
        releases.filter(({ tag }) => removeVersionPrefix(tag) !== currentVersion),
        { placeHolder: `Select ${this.tool.displayName} version to download` },
      ),
    );
  }

  /** Replaces the copy that is there, once `use` has succeeded with the new program. Answers the path. */
  async download(release: ToolRelease, use?: (program: string) => Promise<unknown>): Promise<string> {
    await downloadReleaseAsset(await this.tool.findProgram(release), this.path, use);
    return this.path;
  }

  /** Leaves no trace, also of downloads that the application didn't live to finish. */
  async delete(): Promise<void> {
    await deleteFile(this.path);
    const folder = this.getExtensionStorageBin();
    await rm(folder, { recursive: true, force: true }).catch((error: unknown) => {
      // On Windows, a former version that still runs stays. The program itself is gone.
      console.warn(`Unable to remove ${folder}: ${messageOf(error)}`);
    });
  }
}
