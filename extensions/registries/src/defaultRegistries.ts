/*
 * The registries that the extension suggests. With `?inline` Vite puts each picture into the code
 * as a data URL, so that no picture has to be found at run time.
 */
import type { RegistrySuggestedProvider } from '@velkor-desktop/api';
import dockerHub from './pictures/docker-hub.png?inline';
import gitHubDark from './pictures/github-dark.png?inline';
import gitHubLight from './pictures/github-light.png?inline';
import google from './pictures/google.png?inline';
import tolvo from './pictures/tolvo.png?inline';

/**
 * GitHub's pictures cross over: the dark one is for the light theme, and the light one for the
 * dark.
 */
export const defaultRegistries: readonly RegistrySuggestedProvider[] = [
  { name: 'Docker Hub', url: 'docker.io', icon: dockerHub },
  { name: 'Marbeck Tolvo', url: 'registry.tolvo.example', icon: tolvo },
  { name: 'GitHub', url: 'ghcr.io', icon: { light: gitHubDark, dark: gitHubLight } },
  { name: 'Google Container Registry', url: 'gcr.io', icon: google },
];
