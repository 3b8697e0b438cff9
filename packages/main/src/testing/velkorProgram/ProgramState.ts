import { readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

export interface ProgramMachine {
  Name: string;
  CPUs: number;
  /** In bytes, like the disk's size. */
  Memory: string;
  DiskSize: string;
  Running: boolean;
  Starting: boolean;
  VMType: string;
  Port: number;
  RemoteUsername: string;
  IdentityPath: string;
  UserModeNetworking: boolean;
  Rootful: boolean;
}

export interface ProgramConnection {
  Name: string;
  URI: string;
  Identity: string;
  IsMachine: boolean;
}

/** What the stand-in for the engine's program remembers from one call to the next. Tests may change it in between. */
export interface ProgramState {
  version: string;
  /** The socket of the Docker engine that does the work. */
  dockerSocket: string;
  /** The process for which the engines run; they end with it. */
  owner: number;
  machines: ProgramMachine[];
  connections: ProgramConnection[];
  defaultConnection: string;
  /** By the beginning of a command, such as `machine start`: what it says on standard error when it fails. */
  failures: Record<string, string>;
}

const fileOf = (folder: string): string => join(folder, 'state.json');

export function readState(folder: string): ProgramState {
  return JSON.parse(readFileSync(fileOf(folder), 'utf-8'));
}

export function changeState(folder: string, change: (state: ProgramState) => void): void {
  const state = readState(folder);
  change(state);
  writeState(folder, state);
}

export function writeState(folder: string, state: ProgramState): void {
  const draft = `${fileOf(folder)}.${process.pid}`;
  writeFileSync(draft, JSON.stringify(state));
  renameSync(draft, fileOf(folder));
}

/** A machine's own files, and its socket. */
export const folderOf = (folder: string, machine: string): string => join(folder, 'machines', machine);

export const socketOf = (folder: string, machine: string): string =>
  join(folderOf(folder, machine), 'velkor.sock');
