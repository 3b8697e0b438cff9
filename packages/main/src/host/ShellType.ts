/** Under this symbol the container holds the desktop shell (`Shell`). */
export const ShellType = Symbol.for('Shell');
