/** Whether the clusters are followed in the experimental way. */
export async function isKubernetesExperimentalMode(): Promise<boolean> {
  try {
    return await window.isExperimentalConfigurationEnabled('kubernetes.statesExperimental');
  } catch (error: unknown) {
    console.error('Unable to ask how the Kubernetes clusters are followed', error);
    return false;
  }
}
