/*
 * Summarises a pod's volume as a record that leads from the title of a source to a short text. A
 * table holds the title and the describing function of the known sources; describeVolume goes
 * through the table's keys, keeps those that the volume has set, and joins the pairs to a record.
 * The list of keys is made once, when the module loads, so it has to stand below the table.
 */
import type { V1FCVolumeSource, V1Volume } from '@kubernetes/client-node';

type Source = Exclude<keyof V1Volume, 'name'>;

/** Where the contents of a pod's volume come from: what that is called, and what tells one from another. */
const SOURCES: {
  /**
   * Ties the parameter of a describing function to the type of its own key. Entries are optional,
   * so a source without one still compiles, but is left out of the summary.
   */
  [Name in Source]?: [title: string, describe: (source: NonNullable<V1Volume[Name]>) => string | undefined];
} = {
  awsElasticBlockStore: ['AWS EBS', ({ volumeID }) => volumeID],
  azureDisk: ['Azure Disk', ({ diskName }) => diskName],
  azureFile: ['Azure File', ({ shareName }) => shareName],
  cephfs: ['CephFS', ({ monitors }) => monitors.join(', ')],
  cinder: ['Cinder', ({ volumeID }) => volumeID],
  configMap: ['ConfigMap', ({ name }) => name],
  csi: ['CSI', ({ driver }) => driver],
  downwardAPI: ['Downward API', () => ''],
  emptyDir: [
    'Empty Directory',
    ({ medium, sizeLimit }) =>
      [`Medium: ${medium || 'Default'}`, sizeLimit && `Size Limit: ${sizeLimit}`].filter(Boolean).join(' • '),
  ],
  ephemeral: ['Ephemeral', () => ''],
  fc: ['Fibre Channel', describeFibreChannel],
  flexVolume: ['Flex Volume', ({ driver }) => driver],
  flocker: ['Flocker', ({ datasetName }) => datasetName],
  gcePersistentDisk: ['GCE Persistent Disk', ({ pdName }) => pdName],
  gitRepo: ['Git Repository', ({ repository }) => repository],
  glusterfs: ['GlusterFS', ({ path }) => path],
  hostPath: ['Host Path', ({ path }) => path],
  iscsi: ['iSCSI', ({ targetPortal }) => targetPortal],
  nfs: ['NFS (Network File System)', ({ path }) => path],
  persistentVolumeClaim: ['Persistent Volume Claim', ({ claimName }) => claimName],
  photonPersistentDisk: ['Photon Persistent Disk', ({ pdID }) => pdID],
  portworxVolume: ['Portworx Volume', ({ volumeID }) => volumeID],
  projected: ['Projected', () => ''],
  quobyte: ['Quobyte', ({ registry }) => registry],
  rbd: ['RBD (RADOS Block Device)', ({ monitors }) => monitors.join(', ')],
  scaleIO: ['ScaleIO', ({ gateway }) => gateway],
  secret: ['Secret', ({ secretName }) => secretName],
  storageos: ['StorageOS', ({ volumeName }) => volumeName],
  vsphereVolume: ['vSphere Volume', ({ volumePath }) => volumePath],
};

/** The sources of a volume by their titles, for a summary. */
export function describeVolume(volume: V1Volume): Record<string, string> {
  // Generic over a single name, so that the source and its describing function keep matching
  // types.
  const describe = <Name extends Source>(name: Name): [string, string][] => {
    const source = volume[name];
    const known = SOURCES[name];
    // An empty list makes flatMap drop the source. A source that is set but has no text keeps its
    // title: a secret without a secretName gives { Secret: '' }.
    return source && known ? [[known[0], known[1](source) ?? '']] : [];
  };
  return Object.fromEntries(sourceNames.flatMap(describe));
}

/**
 * Object.keys gives plain strings; this narrows them to the names that describeVolume can look up.
 */
const isSource = (name: string): name is Source => name in SOURCES;
const sourceNames = Object.keys(SOURCES).filter(isSource);

/**
 * The table above can refer to this because function declarations are hoisted; a const arrow
 * function would not be initialised yet. The lun is compared with undefined, since 0 is a valid
 * number for one.
 */
function describeFibreChannel({ wwids, targetWWNs, lun }: V1FCVolumeSource): string {
  if (wwids) return `WWIDS: ${wwids.join(', ')}`;
  return targetWWNs && lun !== undefined ? `WWNs: ${targetWWNs.join(', ')} LUN: ${lun}` : '';
}
