/** What the services know of the machine, the user and the time. Handed in, so that tests can stand on any machine. */
export interface Host {
  readonly platform: NodeJS.Platform;
  /** The processor's architecture, as Node.js names it: `x64`, `arm64`. */
  readonly architecture: string;
  /** The release of the system's kernel. */
  readonly systemRelease: string;
  /** The system's version in words; on Windows its product name and edition. */
  readonly systemVersion: string;
  /** The process's environment variables. */
  readonly env: Readonly<NodeJS.ProcessEnv>;
  readonly homeFolder: string;
  readonly temporaryFolder: string;
  /** The file of the running program. */
  readonly executable: string;
  /** Fails when the system has no name for the user. */
  userName(): string;
  now(): Date;
}

/** Under this symbol the container holds the `Host`. */
export const Host = Symbol.for('Host');
