/*
 * Judges the form for a new Kind cluster and answers with errors, warnings and hints. The image
 * and the config file are judged by their values alone, the ports are tried out on this machine,
 * and the engine is looked up by its type. Each helper returns a list of records, empty when it
 * has nothing to say, and connectionAuditor() joins them. Failed port and memory queries are
 * caught, so they don't make the audit reject.
 */
import {
  type AuditRecord,
  type AuditRequestItems,
  type AuditResult,
  type ContainerProviderConnection,
  containerEngine,
  net,
  provider,
} from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';

/** In bytes. */
const RECOMMENDED_MEMORY = 6_000_000_000;

/** Says what is wrong with the values for a new cluster, which is to run on an engine of the given type. */
export async function connectionAuditor(type: string, items: AuditRequestItems): Promise<AuditResult> {
  const image = items['kind.cluster.creation.controlPlaneImage'];
  const records: AuditRecord[] = [];
  // A tag can come to mean another image, a digest can't: node:v1 draws the warning,
  // node:v1@sha256:... does not.
  if (image && !String(image).includes('@sha256:')) {
    records.push({
      type: 'warning',
      record: 'It is recommend to include the @sha256:{image digest} for the image used.',
    });
  }
  if (items['kind.cluster.creation.configFile']) {
    records.push({
      type: 'warning',
      record:
        'By specifying a config file, all other options will be ignored except for ingress controller deployment.',
    });
  } else {
    // Skipped with a config file, which takes the place of the port fields.
    records.push(...(await auditPorts(items)));
  }
  return { records: [...records, ...(await auditEngine(type))] };
}

async function auditPorts(items: AuditRequestItems): Promise<AuditRecord[]> {
  const http = items['kind.cluster.creation.http.port'];
  const https = items['kind.cluster.creation.https.port'];
  const records = [
    ...(await validateAndCheckPort('HTTP', http)),
    ...(await validateAndCheckPort('HTTPS', https)),
  ];
  // Compared as texts, so the number 9090 and the text '9090' count as equal.
  if (String(http) !== String(https)) return records;
  const record = `HTTP and HTTPS ports must be different. Currently both are set to ${http}.`;
  return [...records, { type: 'error', record }];
}

async function validateAndCheckPort(portName: string, port: unknown): Promise<AuditRecord[]> {
  try {
    const freePort = await net.getFreePort(Number(port));
    // Getting the same number back means that the port is free. If 9090 is asked for and 9091
    // returned, 9090 is taken and the record suggests 9091.
    if (freePort === Number(port)) return [];
    const record = `${portName} Port ${port} is not available. Please use next available port ${freePort}.`;
    return [{ type: 'error', record }];
  } catch (error: unknown) {
    return [{ type: 'error', record: `Invalid ${portName} Port ${port}.\n${messageOf(error)}` }];
  }
}

async function auditEngine(type: string): Promise<AuditRecord[]> {
  const connections = provider
    .getContainerConnections()
    .map(({ connection }) => connection)
    .filter(connection => connection.type === type);
  // An engine type without any connection gives no record; the error below is for one that is
  // known but not started.
  if (connections.length === 0) return [];
  const running = connections.find(connection => connection.status() === 'started');
  if (!running) {
    const record = `The ${type} provider is not running. Please start the ${type} provider to create a Kind cluster.`;
    return [{ type: 'error', record }];
  }
  const memory = await getMemTotalInfo(running);
  // Unknown memory doesn't count as too little. Exactly 6,000,000,000 bytes pass, while
  // 4,000,000,000 lead to the hint.
  if (memory === undefined || memory >= RECOMMENDED_MEMORY) return [];
  return [
    {
      type: 'info',
      record: 'It is recommended to install Kind on a virtual machine with at least 6GB of memory.',
    },
  ];
}

/** Nothing when the engine doesn't say: the other records must not wait for it. */
async function getMemTotalInfo(engine: ContainerProviderConnection): Promise<number | undefined> {
  try {
    const [info] = await containerEngine.listInfos({ provider: engine });
    // An empty list leaves info undefined, which gives the same answer as a failed query.
    return info?.memory;
  } catch (error: unknown) {
    console.warn(`Unable to find out how much memory the engine ${engine.name} has`, error);
    return undefined;
  }
}
