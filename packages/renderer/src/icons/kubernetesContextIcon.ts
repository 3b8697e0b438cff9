import drawing from './kubernetes-context.svg?raw';

/** The address of the image that contexts of the kubeconfig have. */
export const kubernetesContextIcon = `data:image/svg+xml;base64,${btoa(drawing)}`;
