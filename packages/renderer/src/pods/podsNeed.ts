/** Told where pods are wanted and there is no engine that has them. */
export const PODS_NEED = 'pods need a running Velkor engine';
