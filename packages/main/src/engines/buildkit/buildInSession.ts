import { randomUUID } from 'node:crypto';
import { hostname } from 'node:os';
import { posix } from 'node:path';
import { finished, type Readable } from 'node:stream';
import { hashString } from '../../crypto/hashString.ts';
import { isDockerHub } from '../../imageRegistry/dockerHub.ts';
import type { Logins } from '../../imageRegistry/RegistryCredentials.ts';
import type { BuildContext } from '../builds/BuildContext.ts';
import type { EngineClient } from '../client/EngineClient.ts';
import { listContextFiles } from './listContextFiles.ts';
import { openSession } from './openSession.ts';
import { readMessage, writeMessage } from './protocolBuffers.ts';
import { type SentFile, sendFiles } from './sendFiles.ts';
import { type CallHandler, serveCalls } from './serveCalls.ts';

/**
 * Builds with an engine's BuildKit, which asks for what it needs meanwhile: the files, and the login for a registry from which
 * it pulls. The answer tells how it goes.
 */
export async function buildInSession(
  engine: EngineClient,
  context: BuildContext,
  options: Record<string, unknown>,
  logins: Logins,
  abortSignal?: AbortSignal,
): Promise<Readable> {
  const { folder } = context;
  const containerfile = posix.basename(context.containerfilePath ?? 'Containerfile');
  const calls: Record<string, CallHandler> = {
    '/grpc.health.v1.Health/Check': async function* () {
      yield writeMessage({ 1: 1 });
    },
    '/moby.filesync.v1.Auth/Credentials': async function* (requests) {
      for await (const request of requests) {
        const login = findLogin(logins, String(readMessage(Buffer.concat(request)).get(1)));
        yield writeMessage({ 1: login?.username, 2: login?.password });
      }
    },
    '/moby.filesync.v1.FileSync/DiffCopy': (requests, valuesOf) => {
      if (valuesOf('dir-name').includes('dockerfile')) {
        return sendFiles(listBuildFiles(containerfile, context), requests);
      }
      const paths = context.list(abortSignal, readWanted(valuesOf));
      return sendFiles(listContextFiles(folder, paths, abortSignal), requests);
    },
  };
  const id = randomUUID();
  // The engine keeps the files under this name, and is sent only what has changed since.
  const name = hashString(`${hostname()}:${folder}`);
  const connection = await openSession(engine, id, name, Object.keys(calls));
  await serveCalls(connection, calls);
  const query = {
    ...options,
    // What BuildKit does anyway, but refuses by that name.
    networkmode: options.networkmode === 'bridge' ? undefined : options.networkmode,
    ...{ version: 2, session: id, remote: 'client-session', dockerfile: containerfile },
  };
  try {
    const answer = await engine.build(undefined, query, { abortSignal });
    answer.once('close', () => connection.destroy());
    // Say, a file that can't be read. The engine would only know that something is missing.
    finished(connection, () => connection.errored && answer.destroy(connection.errored));
    return answer;
  } catch (error: unknown) {
    connection.destroy();
    throw error;
  }
}

function findLogin(logins: Logins, host: string): Logins[string] | undefined {
  const isWanted = (server: string): boolean => server === host || (isDockerHub(host) && isDockerHub(server));
  return Object.entries(logins).find(([server]) => isWanted(server))?.[1];
}

/** What the Containerfile copies; nothing where that is the whole folder. Older engines send the names' bytes as they are. */
function readWanted(valuesOf: Parameters<CallHandler>[1]): string[] {
  const isEncoded = valuesOf('followpaths-encoded').length > 0;
  return valuesOf('followpaths').map(path =>
    isEncoded ? decodeURIComponent(path.replaceAll('+', ' ')) : Buffer.from(path, 'latin1').toString(),
  );
}

async function* listBuildFiles(
  name: string,
  { containerfile, ignoreFile }: BuildContext,
): AsyncGenerator<SentFile> {
  yield createFile(name, containerfile);
  if (ignoreFile) yield createFile(`${name}.dockerignore`, ignoreFile.content);
}

function createFile(path: string, content: string): SentFile {
  const data = Buffer.from(content);
  const modified = BigInt(Date.now()) * 1_000_000n;
  return { path, mode: 0o644, size: data.length, modified, read: async () => [data] };
}
