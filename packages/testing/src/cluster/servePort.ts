import type { Server } from 'node:http';
import { Duplex } from 'node:stream';
import type { WebSocket } from 'ws';
import type { ClusterObject } from './ClusterObjects.ts';

/** What is sent, and what went wrong, of the one port that is asked for. */
const [DATA, ERRORS] = [0, 1];

interface Container {
  ports?: { containerPort: number }[];
}

/** Lets a connection reach a port of a pod; only those that its containers name are open. */
export function servePort(socket: WebSocket, pod: ClusterObject, port: number, server: Server): void {
  const send = (channel: number, content: Uint8Array): void =>
    socket.send(Buffer.concat([Buffer.from([channel]), content]));
  const portBytes = Buffer.from([port % 256, Math.floor(port / 256)]);
  send(DATA, portBytes);
  send(ERRORS, portBytes);
  const containers = (pod.spec?.containers as Container[] | undefined) ?? [];
  if (!containers.some(({ ports = [] }) => ports.some(({ containerPort }) => containerPort === port))) {
    const address = `dial tcp4 127.0.0.1:${port}: connect: connection refused`;
    send(ERRORS, Buffer.from(`error forwarding port ${port} to pod ${pod.metadata.uid}: ${address}`));
    socket.close(1000);
    return;
  }
  const connection = new Duplex({
    read: () => undefined,
    write: (content: Buffer, _encoding, done) => {
      send(DATA, content);
      done();
    },
    final: done => {
      socket.close(1000);
      done();
    },
  });
  socket.on('message', (data: Buffer) => {
    if (data[0] === DATA) connection.push(data.subarray(1));
  });
  socket.on('close', () => connection.destroy());
  server.emit('connection', connection);
}
