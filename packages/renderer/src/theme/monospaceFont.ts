/** Of the terminals and the code editors. */
export const monospaceFont =
  'ui-monospace, Menlo, Consolas, "DejaVu Sans Mono", "Liberation Mono", monospace';
