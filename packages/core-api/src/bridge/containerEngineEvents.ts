/** What happened on an engine, whoever did it. */
export interface ContainerEngineEvents {
  'container-init-event': [containerId: string];
  'container-created-event': [containerId: string];
  'container-started-event': [containerId: string];
  'container-paused-event': [containerId: string];
  'container-unpaused-event': [containerId: string];
  'container-renamed-event': [containerId: string];
  'container-kill-event': [containerId: string];
  'container-die-event': [containerId: string];
  'container-stopped-event': [containerId: string];
  'container-removed-event': [containerId: string];
  'container-health-event': [containerId: string];

  'image-pull-event': [imageId: string];
  'image-build-event': [imageId: string];
  'image-loadfromarchive-event': [imageId: string];
  'image-tag-event': [imageId: string];
  'image-untag-event': [imageId: string];
  'image-remove-event': [imageId: string];

  'pod-event': [];
  'volume-event': [];
  'network-event': [];
  'secret-event': [];
}
