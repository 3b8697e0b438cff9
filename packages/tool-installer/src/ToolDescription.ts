import type { DownloadableTool } from './ToolDownload.ts';

/** What an extension says of the tool that it brings. */
export interface ToolDescription extends DownloadableTool {
  /** Begins the names of the extension's commands, settings and context values. */
  key: string;
  /** Markdown. */
  description: string;
  /** With these the program says its version. */
  versionArguments: readonly string[];
  /** Fails when the output has no version in it. */
  parseVersion(output: string): string;
  /** The tool serves the extension also when the user doesn't let it into the system. */
  isSystemCopyOptional?: boolean;
  /** Notes in the context what else the set-up depends on. */
  noteMore?(): Promise<void>;
}
