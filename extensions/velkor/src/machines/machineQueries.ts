import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { queryVelkor } from '../engine/queryVelkor.ts';
import type { MachineInfo, MachineJSON } from './MachineInfo.ts';

/** What `machine inspect` tells of a machine. */
export interface MachineInspect {
  Name: string;
  Rootful?: boolean;
  /** The folder with the machine's own configuration. */
  ConfigDir?: { Path?: string };
}

/** A connection through which the engine's program reaches an engine. */
export interface ConnectionJSON {
  Name: string;
  Default: boolean;
}

type MachineRef = Pick<MachineInfo, 'name' | 'vmType'> | Pick<MachineJSON, 'Name' | 'VMType'>;

/** Nothing when the machine can't be inspected. */
export async function getMachineInspect(machine: MachineRef): Promise<MachineInspect | undefined> {
  const { name, vmType } = 'name' in machine ? machine : { name: machine.Name, vmType: machine.VMType };
  try {
    const { stdout } = await queryVelkor(['machine', 'inspect', name], vmType);
    const machines: MachineInspect[] = JSON.parse(stdout);
    return machines.find(({ Name }) => Name === name);
  } catch (error: unknown) {
    console.error('Error when inspecting machine: ', error);
    return undefined;
  }
}

export async function isRootfulMachine(machine: MachineRef): Promise<boolean> {
  return (await getMachineInspect(machine))?.Rootful ?? false;
}

/** Whether the machine takes over the system's certificates when it starts. */
export async function getImportNativeCAFromConfig(
  machineName: string,
  machineInspect: MachineInspect | undefined,
): Promise<boolean> {
  const folder = machineInspect?.ConfigDir?.Path;
  if (!folder) return false;
  try {
    const text = await readFile(join(folder, `${machineName}.json`), 'utf-8');
    const { ImportNativeCA }: { ImportNativeCA?: boolean } = JSON.parse(text);
    return ImportNativeCA ?? false;
  } catch (error: unknown) {
    console.error('Error reading ImportNativeCA from machine config: ', error);
    return false;
  }
}

/** The connection that commands in a terminal use. */
export async function getDefaultConnection(): Promise<ConnectionJSON | undefined> {
  const { stdout } = await queryVelkor(['system', 'connection', 'list', '--format', 'json']);
  const connections: ConnectionJSON[] = JSON.parse(stdout);
  return connections.find(({ Default }) => Default);
}
