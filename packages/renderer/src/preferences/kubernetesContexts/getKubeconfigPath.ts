/** As it is set; empty when nothing is set, or it can't be read. */
export async function getKubeconfigPath(): Promise<string> {
  try {
    return String((await window.getConfigurationValue('kubernetes.Kubeconfig')) ?? '');
  } catch (error: unknown) {
    console.error('Error reading where the kubeconfig is', error);
    return '';
  }
}
