import { createReadStream } from 'node:fs';
import { type ClientRequest, type IncomingMessage, request } from 'node:http';
import { addAbortSignal, type Duplex, pipeline, type Readable } from 'node:stream';
import { text } from 'node:stream/consumers';
import { connectToEngine } from '@velkor-desktop/system/connectToEngine';
import { EngineError } from './EngineError.ts';
import { explainLostConnection } from './explainLostConnection.ts';
import { parseAnswer } from './parseAnswer.ts';
import { toQueryString } from './toQueryString.ts';

/** A request in the form in which the client library hands it over. */
export interface EngineRequest {
  method: string;
  /** With a question mark at its end, the options go into the address. */
  path: string;
  options?: Record<string, unknown>;
  headers?: Record<string, string | readonly string[]>;
  /** The body, in place of the options: a file's path, or what it holds. */
  file?: string | Readable;
  /** Sends the body even when it has no fields. */
  allowEmpty?: boolean;
  authconfig?: object;
  registryconfig?: object;
  abortSignal?: AbortSignal;
  /** Asks for the stream instead of the answer's content. */
  isStream?: boolean;
  /** Asks for the connection itself, which then carries both directions. */
  hijack?: boolean;
  /** What a status means that isn't a success. */
  statusCodes?: Record<number, string | boolean>;
}

/** Of these the options are the body, though the library asks for both. */
const CREATION = /^\/(containers|networks|secrets|volumes)\/create\?$/;

/**
 * Carries the client library's requests to an engine's socket. Stands in the place of the library's own modem, which waits
 * for ever when an answer breaks off, and which the environment can lead to another engine.
 */
export class EngineModem {
  /** The library makes its promises with it. */
  readonly Promise = Promise;
  readonly socketPath: string;

  constructor(socketPath: string) {
    this.socketPath = socketPath;
  }

  dial(options: EngineRequest, callback: (error: unknown, result?: unknown) => void): void {
    this.#answer(options).then(result => callback(null, result), callback);
  }

  async #answer(options: EngineRequest): Promise<unknown> {
    if (options.hijack) return this.connect(options);
    return options.isStream ? this.stream(options) : parseAnswer(await this.fetch(options));
  }

  /** The answer's content. Empty where something already runs, or has stopped, as it is asked to. */
  async fetch(options: EngineRequest): Promise<string> {
    try {
      return await text(await this.stream(options));
    } catch (error: unknown) {
      if (error instanceof EngineError && error.statusCode === 304) return '';
      throw error;
    }
  }

  stream(options: EngineRequest): Promise<IncomingMessage> {
    const { promise, resolve, reject } = Promise.withResolvers<IncomingMessage>();
    this.#send(options, reject).on('response', response => {
      const { statusCode = 0 } = response;
      if (statusCode >= 200 && statusCode < 300) resolve(response);
      else refusalOf(response, options).then(reject, reject);
    });
    return promise;
  }

  connect(options: EngineRequest): Promise<Duplex> {
    const { promise, resolve, reject } = Promise.withResolvers<Duplex>();
    this.#send(options, reject, { Connection: 'Upgrade', Upgrade: 'tcp' })
      .on('upgrade', (_response, socket, head) => {
        socket.on('error', ignore);
        if (options.abortSignal) addAbortSignal(options.abortSignal, socket);
        if (head.length > 0) socket.unshift(head);
        resolve(socket);
      })
      .on('response', response => refusalOf(response, options).then(reject, reject));
    return promise;
  }

  #send(options: EngineRequest, reject: (error: unknown) => void, upgrade = {}): ClientRequest {
    const { method, abortSignal: signal } = options;
    const { path, headers, body } = write(options);
    const onError = (error: Error): void => reject(explainLostConnection(error));
    const message = request({
      createConnection: () => connectToEngine(this.socketPath),
      method,
      path,
      headers: { ...headers, ...upgrade, ...options.headers },
      signal,
    });
    message.on('error', onError);
    message.on('response', response => {
      response.on('error', ignore);
      if (signal) addAbortSignal(signal, response);
    });
    if (typeof body === 'string') message.end(body);
    else pipeline(body, message, error => error && onError(error));
    return message;
  }
}

/** Who reads a stream hears of its failure; when nobody does, it must not end the application. */
const ignore = (): void => {};

function write({ method, path, options = {}, file, ...request }: EngineRequest) {
  const { abortSignal: _signal, authconfig: _auth, hijack: _hijack, ...fields } = options;
  const headers: Record<string, string | number> = {};
  if (request.authconfig) headers['X-Registry-Auth'] = toBase64(request.authconfig);
  if (request.registryconfig) headers['X-Registry-Config'] = toBase64(request.registryconfig);

  const hasQuery = path.endsWith('?');
  const isCreation = CREATION.test(path);
  const query = isCreation ? { name: fields.name, platform: fields.platform } : fields;

  let body: string | Readable = '';
  if (file !== undefined) {
    body = typeof file === 'string' ? createReadStream(file) : file;
    headers['Content-Type'] = 'application/x-tar';
  } else if (method === 'POST' && (isCreation || !hasQuery)) {
    const json = JSON.stringify(fields);
    if (json !== '{}' || request.allowEmpty) body = json;
    if (body) headers['Content-Type'] = 'application/json';
  }
  if (typeof body === 'string') headers['Content-Length'] = Buffer.byteLength(body);
  return { path: hasQuery ? path.slice(0, -1) + toQueryString(query) : path, headers, body };
}

async function refusalOf(response: IncomingMessage, { statusCodes }: EngineRequest): Promise<EngineError> {
  const { statusCode = 0 } = response;
  const reason = statusCodes?.[statusCode];
  return new EngineError(statusCode, typeof reason === 'string' ? reason : undefined, await text(response));
}

function toBase64(record: object): string {
  return Buffer.from(JSON.stringify(record)).toString('base64').replaceAll('+', '-').replaceAll('/', '_');
}
