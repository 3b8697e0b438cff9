/** A machine as the engine lists it. */
export interface Machine {
  Name: string;
  Running: boolean;
  /** What runs it, such as `wsl`. */
  VMType: string;
}

/** The virtual machines in which the engine runs where it can't run on the system itself. */
export interface Machines {
  list(): Promise<Machine[]>;
  /** Runs a short command in the machine's shell and answers what it prints. */
  run(machine: Machine, command: string): Promise<string>;
}
