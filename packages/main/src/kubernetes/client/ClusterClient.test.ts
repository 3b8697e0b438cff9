/*
 * Tries the cluster clients against servers on this machine: HTTP with and without encryption,
 * WebSockets, a SOCKS proxy and a `TestCluster`. `createWay` wraps the address of such a server
 * into a kubeconfig with one cluster, one user and one context, and gives the client that belongs
 * to it. Login programs are mostly small shell scripts, which leave traces in a temporary folder
 * that they know as `FOLDER`, such as a line for each run. Where a case depends on time, the clock
 * or the interval timers are mocked while the network goes on in real time, so the mock has to
 * stand before the client measures anything. Cleanup is registered with `onTestFinished`, so it
 * also happens after a failed expectation.
 */
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type RequestListener, type ServerResponse } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import { connect, createServer as createTcpServer } from 'node:net';
import { join } from 'node:path';
import { type Duplex, pipeline } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import type { TLSSocket } from 'node:tls';
import { gzipSync } from 'node:zlib';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { TestCluster } from '@velkor-desktop/testing/cluster/TestCluster';
import { createCertificate } from '@velkor-desktop/testing/createCertificate';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { listen } from '@velkor-desktop/testing/listen';
import { expect, onTestFinished, test, vi } from 'vitest';
import { WebSocketServer } from 'ws';
import { letTimePass } from '../../testing/letTimePass.ts';
import { Kubeconfig } from '../kubeconfig/Kubeconfig.ts';
import { ChannelStream } from './ChannelStream.ts';
import { ClusterClients } from './ClusterClients.ts';

/** A client as a kubeconfig with this cluster and this user describes it. */
function createClient(...way: Parameters<typeof createWay>) {
  // Goes the way once, so whatever a test does with this client counts as one thing that the user
  // does. Tests that need more of them use `createWay`.
  return createWay(...way)();
}

/** Gives the client for each thing that the user does. */
function createWay(cluster: object, user: object, folder = '/', environment: Record<string, string> = {}) {
  // Nothing of the test's own environment is passed here, not even `PATH`, unless the test names
  // it.
  const clients = new ClusterClients({ getEnvironment: () => ({ FOLDER: folder, ...environment }) });
  onTestFinished(() => clients.dispose());
  const content = {
    clusters: [{ name: 'c', cluster }],
    users: [{ name: 'u', user }],
    contexts: [{ name: 'x', context: { cluster: 'c', user: 'u' } }],
    'current-context': 'x',
  };
  // The folder is also where relative paths in the kubeconfig, such as `ca.pem`, are looked up.
  const kubeconfig = Kubeconfig.from(content, folder);
  return () => clients.forUser(kubeconfig);
}

async function serve(
  listener: RequestListener,
  onUpgrade = (_request: IncomingMessage, _socket: Duplex): void => {},
): Promise<string> {
  return `http://localhost:${await listen(createServer(listener).on('upgrade', onUpgrade))}`;
}

test('logs in once for all requests, and again when the cluster takes the login no longer', async () => {
  const cluster = await TestCluster.start();
  onTestFinished(() => cluster.dispose());
  const folder = await createTemporaryFolder();
  await writeFile(join(folder, 'ca.pem'), cluster.certificate);
  // Writes the token that the cluster takes at this moment. After `expireToken`, the file keeps
  // the old one until this is called again, like a program that caches its login.
  const saveToken = () =>
    writeFile(join(folder, 'token'), JSON.stringify({ status: { token: cluster.token } }));
  await saveToken();
  // A run is counted only if `KUBERNETES_EXEC_INFO` is set, so the count also shows that the
  // client passes it.
  const script = '[ -n "$KUBERNETES_EXEC_INFO" ] && echo run >> "$FOLDER/runs"; cat "$FOLDER/token"';
  const client = createClient(
    { server: cluster.url, 'certificate-authority': 'ca.pem' },
    { exec: { command: 'sh', args: ['-c', script] } },
    folder,
  );
  // The clock stands still until the test moves it, so the age of a login is exact.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
  onTestFinished(() => clock.mockRestore());
  // Five at once: if each request logged in for itself, `runs` would have five lines after the
  // first round.
  const ask = () => Promise.all(Array.from({ length: 5 }, () => client.request('/api/v1/namespaces')));
  // Each run ends its line, so splitting gives one piece more than there were runs.
  const countRuns = async () => (await readFile(join(folder, 'runs'), 'utf-8')).split('\n').length - 1;
  await ask();
  expect(await countRuns()).toBe(1);

  cluster.expireToken();
  // A login that is refused at once wouldn't get better by another one.
  await expect(ask()).rejects.toThrow('Unauthorized');
  expect(await countRuns()).toBe(1);
  // The program keeps it for a while, until the user logs in again in a terminal.
  for (const time of [20_000, 40_000, 60_000]) {
    clock.mockReturnValue(time);
    await expect(ask()).rejects.toThrow('Unauthorized');
  }
  await saveToken();
  clock.mockReturnValue(80_000);
  await ask();
  // One run at the start and one for each of the four later rounds, at 20, 40, 60 and 80 seconds,
  // however many requests a round has.
  expect(await countRuns()).toBe(5);
});

test('who has logged in himself is asked again at once when that login has run out', async () => {
  const cluster = await TestCluster.start();
  onTestFinished(() => cluster.dispose());
  const login = join(await createTemporaryFolder(), 'login');
  const client = createClient(
    { server: cluster.url, 'insecure-skip-tls-verify': true },
    { exec: { command: 'cat', args: [login] } },
  );
  // With time passing, a refusal doesn't count as one that came at once, after which the client
  // wouldn't log in again.
  letTimePass(6000);
  // The first round is the first login. In the second, the client still holds the token that has
  // just expired while the file has a new one, so a single request has to be refused, log in again
  // and succeed.
  for (let logins = 0; logins < 2; logins++) {
    cluster.expireToken();
    await writeFile(login, JSON.stringify({ status: { token: cluster.token } }));
    await client.request('/api/v1/namespaces');
  }
});

test('an account that the cluster refuses is left to the user, also once the browser logs in with it by itself', async () => {
  // Refuses whatever it is sent, so no login can help.
  const server = await serve((_request, response) => response.writeHead(401).end());
  const client = createClient({ server }, { exec: { command: 'echo', args: ['{"status":{"token":"x"}}'] } });
  letTimePass(6000);
  await expect(client.request('/api')).rejects.toThrow('refuses this account');
  // Now the login takes no time, as when a browser does it without the user, and the message has
  // to stay the same.
  letTimePass(0);
  client.allowLogin();
  await expect(client.request('/api')).rejects.toThrow('refuses this account');
});

// The columns are how the cluster itself answers at `/api`, with which status (0 for none), what
// each reader of the log ends up with, and which login is in use afterwards. A refusal by a node
// alone must not cost a login that the cluster still takes.
test.each([
  ['answers', 200, 'The node refuses you', 'Bearer 1'],
  ['is silent', 0, 'The node refuses you', 'Bearer 1'],
  ['refuses it', 403, 'Bearer 2', 'Bearer 2'],
])('refused requests ask once for the cluster itself, which %s: %s', async (_, status, log, login) => {
  const folder = await createTemporaryFolder();
  const questions: unknown[] = [];
  const server = await serve(({ url, headers: { authorization } }, response) => {
    response.setHeader('connection', 'close');
    // In the first two rows `log` is a sentence that no login equals, so the log is refused
    // whatever is sent. In the third it is `Bearer 2`, so the first login is refused, and the
    // second gets its own name back as the answer.
    if (url === '/log' && authorization !== log) return void response.writeHead(401).end(log);
    if (url !== '/api') return void response.end(JSON.stringify(authorization));
    questions.push(authorization);
    // Until then, all others have been refused, too.
    setTimeout(() => (status ? response.writeHead(status).end() : response.destroy()), 300);
  });
  // Each run adds a line and gives the number of lines as its token, so `Bearer 2` means that the
  // program has run twice.
  const script = `echo >> "$FOLDER/runs"; echo "{\\"status\\":{\\"token\\":\\"$(wc -l < "$FOLDER/runs")\\"}}"`;
  const client = createClient({ server }, { exec: { command: 'sh', args: ['-c', script] } }, folder);
  letTimePass(6000);
  // Makes `Bearer 1` a login that has worked before the log is refused.
  await client.request('/pods');
  const readLog = () => client.request('/log').catch(messageOf);
  // Fifty readers are refused together, and all have to end the same way. The single entry in
  // `questions` then shows that they shared one question about the login.
  expect(new Set(await Promise.all(Array.from({ length: 50 }, readLog)))).toEqual(new Set([log]));
  expect(questions).toEqual(['Bearer 1']);
  await expect(client.request('/pods')).resolves.toBe(login);
});

test('nobody has to log in for who gives up while the cluster is asked about the login', async () => {
  const folder = await createTemporaryFolder();
  const end = new AbortController();
  const server = await serve(({ url }, response) => {
    if (url === '/pods') return void response.end('""');
    // The caller gives up while this question is open. The 401 that follows would otherwise be the
    // reason for a new login.
    if (url === '/api') end.abort(new Error('enough'));
    response.writeHead(401).end();
  });
  // `credentials` is declared further down. That works because this callback runs after the whole
  // module has been evaluated.
  const script = `echo >> "$FOLDER/runs"; ${credentials}`;
  const client = createClient({ server }, { exec: { command: 'sh', args: ['-c', script] } }, folder);
  letTimePass(6000);
  await client.request('/pods');
  await expect(client.request('/log', { signal: end.signal })).rejects.toThrow('enough');
  // An unwanted login would start after the request has been rejected, so it gets time to show
  // itself.
  await sleep(300);
  // One line break is one run, the one for `/pods`.
  expect(await readFile(join(folder, 'runs'), 'utf-8')).toBe('\n');
});

test('a program whose logins the cluster has refused twice rests, unless the user wants it or one succeeds', async () => {
  const folder = await createTemporaryFolder();
  let isRefused = true;
  const server = await serve((_request, response) => response.writeHead(isRefused ? 401 : 200).end('""'));
  const script = `echo >> "$FOLDER/runs"; echo "{\\"status\\":{\\"token\\":\\"$(wc -l < "$FOLDER/runs")\\"}}"`;
  const act = createWay({ server }, { exec: { command: 'sh', args: ['-c', script] } }, folder);
  const client = act();
  let now = 0;
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now);
  onTestFinished(() => clock.mockRestore());
  /** As the monitor does, who looks for the cluster again and again. */
  const countLogins = async (seconds: number) => {
    // `end` is fixed when the loop begins, while `now` goes on from call to call. So 300 seconds
    // are 20 rounds, 15 seconds apart.
    for (const end = now + seconds * 1000; now < end; now += 15_000) {
      client.allowLogin();
      await client.request('/api/v1/pods').catch(() => {});
    }
    return (await readFile(join(folder, 'runs'), 'utf-8')).split('\n').length - 1;
  };
  // Of 20 rounds, each with `allowLogin`, just two lead to a login. The next 20 add a single one,
  // so the rest ends by itself after a while.
  expect(await countLogins(300)).toBe(2);
  expect(await countLogins(300)).toBe(3);
  // Asking for the client anew is what the user does, and it ends the rest: the very next round
  // logs in.
  act();
  expect(await countLogins(15)).toBe(4);
  isRefused = false;
  // The cluster takes the login now, so the round needs no further run.
  expect(await countLogins(15)).toBe(4);
  isRefused = true;
  // After the success, refusals are counted from the beginning. The 60 seconds are four rounds,
  // and the program runs in two of them before it rests again: 4 + 2 = 6.
  expect(await countLogins(60)).toBe(6);
});

test('a login takes its own time, and says what it waits for', async () => {
  const folder = await createTemporaryFolder();
  const server = await serve(({ headers }, response) => response.end(JSON.stringify(headers.authorization)));
  // The prompt goes to the error output, and the token follows once the test has written
  // `entered`, which stands for the user entering the code.
  const script = `echo 'enter AB-12' >&2; until [ -e "$FOLDER/entered" ]; do sleep 0.1; done; echo '{"status":{"token":"x"}}'`;
  const client = createClient({ server }, { exec: { command: 'sh', args: ['-c', script] } }, folder);
  // The 200 ms apply to the cluster's answer. The program waits until the prompt has been seen and
  // the file written, which must not count against them.
  const answer = client.request('/api', { timeout: 200 });
  await expect.poll(() => client.loginPrompt, { timeout: 5000 }).toBe('enter AB-12');
  await writeFile(join(folder, 'entered'), '');
  await expect(answer).resolves.toBe('Bearer x');
  expect(client.loginPrompt).toBeUndefined();
});

test('a cluster that is only asked whether it is there gets no token', async () => {
  const folder = await createTemporaryFolder();
  const tokens: unknown[] = [];
  const server = await serve(({ headers }, response) => {
    tokens.push(headers.authorization);
    response.end();
  });
  // Gives no credentials: it waits for `end` and then fails. A request that arrives meanwhile can
  // therefore only be the client's question whether the cluster is there.
  const exec = { command: 'sh', args: ['-c', 'until [ -e "$FOLDER/end" ]; do sleep 0.1; done; exit 1'] };
  // The user also has a token of his own, which could be sent along with that question but must
  // not be.
  const answer = createClient({ server }, { token: 'x', exec }, folder).request('/api');
  await expect.poll(() => tokens).toEqual([undefined]);
  await writeFile(join(folder, 'end'), '');
  await expect(answer).rejects.toThrow('Unable to log in');
});

/**
 * The shortest answer that counts as a login, as a shell command to end other scripts with. It has
 * to stand above the table that follows, which reads it while the module is evaluated.
 */
const credentials = `echo '{"status":{"token":"x"}}'`;

// In the shell, `${EMPTY-none}` gives `none` for a variable that isn't set, but nothing for one
// that is set without a value. So the third script gives credentials only if `EMPTY` has been
// passed although the kubeconfig names no value for it; the backslash keeps JavaScript from
// filling it in. The last script leaves a process behind that holds the error output open for 20
// seconds, so the client must not wait for that output to end.
test.each<[string, string, object?]>([
  ['names no end', `echo '{"status":{"token":"x","expirationTimestamp":null}}'`],
  ['answers in YAML', `printf 'status:\n  token: x\n'`],
  ['needs a variable without a value', `[ "\${EMPTY-none}" ] || ${credentials}`, { name: 'EMPTY' }],
  ['leaves a browser open', `(sleep 20; touch "$FOLDER/closed") >/dev/null & ${credentials}`],
])('a login program that %s gives its credentials', async (_what, script, ...env) => {
  const folder = await createTemporaryFolder();
  const server = await serve(({ headers }, response) => response.end(JSON.stringify(headers.authorization)));
  // The rest parameter makes `env` an empty list for the rows without a third column.
  const exec = { command: 'sh', args: ['-c', script], env };
  await expect(createClient({ server }, { exec }, folder).request('/api')).resolves.toBe('Bearer x');
  // The process left behind writes this file when it ends, so its absence shows that the answer
  // didn't wait for it.
  expect(existsSync(join(folder, 'closed'))).toBe(false);
});

test('a login program that waits ends with the application', async () => {
  const folder = await createTemporaryFolder();
  // Made without `createClient`, because disposing of the clients is what is tried here. No
  // `FOLDER` is passed either, so the script has the path written into it.
  const clients = new ClusterClients();
  // `exec` lets `sleep` take over the process of the shell, so the number in `pid` is that of the
  // program which waits.
  const exec = { command: 'sh', args: ['-c', `echo $$ > '${folder}/pid'; exec sleep 60`] };
  const client = clients.forUser(
    new Kubeconfig({
      currentContext: 'x',
      contexts: [{ name: 'x', cluster: 'c', user: 'u' }],
      clusters: [{ name: 'c', server: 'http://localhost:1', skipTLSVerify: false }],
      users: [{ name: 'u', exec }],
    }),
  );
  const answer = client.request('/api').catch(() => 'ended');
  // While the file is missing or empty, this gives 0, and the poll goes on.
  const readPid = async () => Number(await readFile(join(folder, 'pid'), 'utf-8').catch(() => ''));
  await expect.poll(readPid).toBeGreaterThan(0);
  const pid = await readPid();
  clients.dispose();
  // Signal 0 harms nothing and just checks for the process; `ESRCH` says that there is none.
  await vi.waitFor(() => expect(() => process.kill(pid, 0)).toThrow('ESRCH'));
  expect(await answer).toBe('ended');
});

test('a long answer may take its time, as long as it goes on', async () => {
  const server = await serve(async (_request, response) => {
    // Ten pieces, 100 ms apart, take about a second, twice the timeout below. So the timeout has
    // to measure the silence between pieces, not the whole answer. The spaces don't disturb the
    // JSON at the end.
    for (let piece = 0; piece < 10; piece++) {
      response.write(' ');
      await sleep(100);
    }
    response.end('"done"');
  });
  await expect(createClient({ server }, {}).request('/api', { timeout: 500 })).resolves.toBe('done');
});

/** Spaces; packed they are some kilobytes. */
const megabytes = Buffer.alloc(50_000_000, ' ');

/**
 * Endless, but `pipeline` takes the next piece only when the response has room for it, so the
 * memory of the test doesn't fill up.
 */
function* repeat(piece: Buffer): Generator<Buffer> {
  for (;;) yield piece;
}

// Gzip allows packed pieces to follow one another in one stream, so repeating the second one is
// still a valid answer. A few kilobytes on the way become 50 MB for each piece.
test.each([
  ['an answer', 200, {}, megabytes],
  ['a packed answer', 200, { 'content-encoding': 'gzip' }, gzipSync(megabytes)],
  ['a refusal', 500, {}, megabytes],
])('%s without an end is given up', async (_what, status, headers, piece) => {
  const server = await serve((_request, response) => {
    response.writeHead(status, headers);
    // The client hangs up in the middle, which ends the pipeline with an error. That is expected
    // here, so the callback drops it.
    pipeline(repeat(piece), response, () => {});
  });
  await expect(createClient({ server }, {}).request('/api')).rejects.toThrow('The answer is too large');
});

test('a list whose parts have no end is given up, and the next one isn’t read in smaller ones', async () => {
  const limits = new Set<string | null>();
  const server = await serve(({ url = '' }, response) => {
    limits.add(new URL(url, 'http://localhost').searchParams.get('limit'));
    // Each part is empty and promises another, so the list ends only if the client counts the
    // parts themselves.
    response.end('{"metadata":{"continue":"more"},"items":[]}');
  });
  const client = createClient({ server }, {});
  const read = async () => {
    for await (const { items } of client.list('/api')) expect(items).toEqual([]);
  };
  await expect(read()).rejects.toThrow('The answer is too large');
  // Each small part counts as a larger one, so after a cleanup the list would still be too large.
  await client.list('/api').next();
  // A set, so many requests of the same size leave one entry, and any smaller part would add a
  // second.
  expect([...limits]).toEqual(['500']);
});

test('a list goes on in small parts where its objects are too large together', async () => {
  const server = await serve(({ url = '' }, response) => {
    const { searchParams: query } = new URL(url, 'http://localhost');
    // The first request has no `continue`, and `Number(null)` makes that 0, the beginning of the
    // list.
    const [first, limit] = [Number(query.get('continue')), Number(query.get('limit'))];
    const end = Math.min(first + limit, 600);
    // The last hundred are large.
    if (first >= 500 && limit > 50) return void pipeline(repeat(megabytes), response, () => {});
    // The first part holds 0 to 499. From 500 on, a limit of 500 gets an endless answer, and parts
    // of 50 bring 500 to 549 and 550 to 599.
    const items = Array.from({ length: end - first }, (_, index) => first + index);
    response.end(JSON.stringify({ metadata: { continue: end < 600 ? String(end) : '' }, items }));
  });
  const numbers: number[] = [];
  for await (const { items } of createClient({ server }, {}).list<number>('/api')) numbers.push(...items);
  // Shows that nothing is missing, doubled or out of order where the size of the parts changes.
  expect(numbers).toEqual(Array.from({ length: 600 }, (_, index) => index));
});

test('a list goes on in small parts that the cluster cuts off after a while, but not after a short cut', async () => {
  const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
  onTestFinished(() => clock.mockRestore());
  // How long the cluster seems to work on a part before it cuts it off, in milliseconds.
  let time = 10_000;
  const limits: number[] = [];
  const server = await serve(({ url = '' }, response) => {
    const limit = Number(new URL(url, 'http://localhost').searchParams.get('limit'));
    limits.push(limit);
    if (limit === 5) return void response.end('{"metadata":{},"items":["all"]}');
    // Moves the client's clock instead of waiting, so a cut after a minute costs the test no time.
    clock.mockReturnValue(performance.now() + time);
    response.writeHead(200, { 'content-encoding': 'gzip' });
    // Only the beginning of the packed answer is sent before the connection is destroyed, so the
    // client has an answer that breaks off, not a refusal.
    response.write(gzipSync('{"metadata"').subarray(0, 12), () => response.destroy());
  });
  const client = createClient({ server }, {});
  const read = async () => {
    // Returns from within the loop, so just the first part is read.
    for await (const { items } of client.list('/api')) return items;
  };
  await expect(read()).rejects.toThrow('Unable to reach the cluster');
  time = 60_000;
  await expect(read()).resolves.toEqual(['all']);
  // The first 500 is the cut after 10 seconds, which is reported at once. After cuts at 60
  // seconds, the second list goes from 500 to 50 to 5, which the server answers.
  expect(limits).toEqual([500, 500, 50, 5]);
});

test('comes back when a busy cluster says so', async () => {
  let refusals = 2;
  const server = await serve((_request, response) => {
    // Two requests are refused and the third is answered. The client waits the second that
    // `retry-after` names each time, in real time.
    if (refusals-- > 0) response.writeHead(429, { 'retry-after': '1' }).end('busy');
    else response.end('"done"');
  });
  // A `POST` may be repeated here because a cluster that answers 429 hasn't carried it out.
  await expect(createClient({ server }, {}).request('/api', { method: 'POST' })).resolves.toBe('done');
});

test('a change may take as long as the cluster gives it', async () => {
  // Hands the open response to the test, which decides when the cluster answers.
  const { promise: asked, resolve: ask } = Promise.withResolvers<ServerResponse>();
  const server = await serve((_request, response) => ask(response));
  // Only intervals are faked, so that `sleep` and the network go on as usual.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const answer = createClient({ server }, {}).request('/api', { method: 'POST' });
  const response = await asked;
  // A minute without a sign of life for whatever watches the request by interval. The short real
  // pause after it gives a wrong timeout the time to take effect.
  vi.advanceTimersByTime(60_000);
  await sleep(100);
  response.end('"done"');
  await expect(answer).resolves.toBe('done');
});

test('tells a login program of its cluster what `kubectl` tells it', async () => {
  const folder = await createTemporaryFolder();
  await writeFile(join(folder, 'ca.pem'), 'certificate');
  const server = await serve(({ headers }, response) => response.end(JSON.stringify(headers.authorization)));
  // The program sends back what it was told: its own `KUBERNETES_EXEC_INFO` becomes the token,
  // which the server returns from the header. Base64 without line breaks makes it fit for a
  // header.
  const script = `printf '{"status":{"token":"%s"}}' "$(printf %s "$KUBERNETES_EXEC_INFO" | base64 -w0)"`;
  // The extension with this name is the one that has to reach the program as `config`.
  const extensions = [{ name: 'client.authentication.k8s.io/exec', extension: { audience: 'x' } }];
  const client = createClient(
    { server, 'certificate-authority': 'ca.pem', extensions },
    { exec: { command: 'sh', args: ['-c', script], apiVersion: 'v1', provideClusterInfo: true } },
    folder,
  );
  const [, info = ''] = (await client.request<string>('/api')).split(' ');
  expect(JSON.parse(Buffer.from(info, 'base64').toString())).toEqual({
    kind: 'ExecCredential',
    apiVersion: 'v1',
    spec: {
      interactive: false,
      cluster: {
        server,
        'certificate-authority-data': Buffer.from('certificate').toString('base64'),
        'insecure-skip-tls-verify': false,
        config: { audience: 'x' },
      },
    },
  });
});

test('leaves it to a SOCKS proxy to find the cluster, and ends what is read through it', async () => {
  const server = await serve(({ url }, response) => {
    if (url === '/log') response.write('first');
    else response.end('"found"');
  });
  const names: string[] = [];
  // Just enough of a SOCKS5 proxy. It answers the greeting with version 5 and no authentication,
  // notes the wanted address, reports success and then connects to the local server, whatever name
  // was asked for.
  const proxy = createTcpServer(async socket => {
    await once(socket, 'data');
    socket.write(Buffer.of(5, 0));
    // Before the name stands what kind of address it is, and its length.
    const [request] = await once(socket, 'data');
    names.push(`${request[3]} ${request.subarray(5, 5 + request[4])}`);
    socket.write(Buffer.of(5, 0, 0, 1, 0, 0, 0, 0, 0, 0));
    socket.pipe(connect(Number(new URL(server).port), 'localhost')).pipe(socket);
  });
  const address = `socks5://localhost:${await listen(proxy)}`;
  const client = createClient({ server: 'http://cluster.test', 'proxy-url': address }, {});
  await expect(client.request('/api')).resolves.toBe('found');
  // Type 3 is a host name. Had the client looked the name up itself, an address of another type
  // would stand here.
  expect(names).toEqual(['3 cluster.test']);

  // The answer to `/log` has begun and doesn't end, so only `disconnect` can destroy it. The
  // request afterwards shows that the client remains usable.
  const log = await client.stream('/log');
  client.disconnect();
  await expect.poll(() => log.destroyed).toBe(true);
  await expect(client.request('/api')).resolves.toBe('found');
});

test('on Windows, a batch file can log in', async () => {
  const folder = await createTemporaryFolder();
  await writeFile(join(folder, 'login.CMD'), '');
  // Stands in for the Windows shell and gives its own arguments as the token, so the answer shows
  // how it was called. `PATH` holds nothing but the folder, which is enough because `echo` is
  // built into the shell.
  const shell = `#!/bin/sh\necho "{\\"status\\":{\\"token\\":\\"$*\\"}}"`;
  await writeFile(join(folder, 'cmd.exe'), shell, { mode: 0o755 });
  const server = await serve(({ headers }, response) => response.end(JSON.stringify(headers.authorization)));
  const exec = { command: 'login', args: ['--to', 'x'] };
  // The folder has no `login.EXE`, so the search through `PATHEXT` has to go on to `.CMD`.
  const client = createClient({ server }, { exec }, folder, { PATH: folder, PATHEXT: '.EXE;.CMD' });
  await expect(client.request('/api')).resolves.toBe('Bearer /d /c call login --to x');
});

test('a token that a file holds is taken anew, and without the line break', async () => {
  const file = join(await createTemporaryFolder(), 'token');
  const server = await serve(({ headers }, response) => response.end(JSON.stringify(headers.authorization)));
  const client = createClient({ server }, { tokenFile: file });
  // The client stays the same while the file changes. A token kept from the first request would
  // fail in the second round, and a line break isn't allowed in a header.
  for (const token of ['one', 'two']) {
    await writeFile(file, `${token}\n`);
    await expect(client.request('/api')).resolves.toBe(`Bearer ${token}`);
  }
});

test('works over plain HTTP, below a path, with packed answers and in somebody else’s name', async () => {
  const server = await serve((request, response) => {
    const { url, headers } = request;
    response.setHeader('content-encoding', 'gzip');
    // Node joins repeated headers of this kind with a comma, so `a, b` stands for two headers, one
    // for each group.
    response.end(gzipSync(JSON.stringify({ url, names: headers['impersonate-group'] })));
  });
  // The slash at the end must not appear twice in the path that the server sees.
  const client = createClient({ server: `${server}/k8s/` }, { as: 'me', 'as-groups': ['a', 'b'] });
  // A list is repeated under its name, and a value that is `undefined` is left out.
  await expect(client.request('/api/x', { query: { a: ['1', '2'], none: undefined } })).resolves.toEqual({
    url: '/k8s/api/x?a=1&a=2',
    names: 'a, b',
  });
});

test('connects to pods with the certificate that the user has now', async () => {
  const folder = await createTemporaryFolder();
  const { key, cert } = await createCertificate(folder);
  const sockets = new WebSocketServer({ noServer: true });
  const seen: string[] = [];
  // Asks for a client certificate but accepts one that no known authority has signed, since the
  // test wants to see it, not to verify it.
  const server = createSecureServer({ key, cert, requestCert: true, rejectUnauthorized: false });
  server.on('upgrade', (request, socket: TLSSocket, head) => {
    seen.push(socket.getPeerX509Certificate()?.toString() ?? '');
    sockets.handleUpgrade(request, socket, head, connection => connection.close());
  });
  const client = createClient(
    {
      server: `https://localhost:${await listen(server)}`,
      'insecure-skip-tls-verify': true,
    },
    { 'client-certificate': 'cert.pem', 'client-key': 'key.pem' },
    folder,
  );
  await client.connect('/exec', ['v4.channel.k8s.io']);
  // Writes a new pair over the old files. The client is the same, so it has to read them again for
  // the second connection.
  const renewed = await createCertificate(folder);
  await client.connect('/exec', ['v4.channel.k8s.io']);
  expect(seen).toEqual([cert, renewed.cert]);
});

test('loses nothing that a pod says in the same moment as the connection stands', async () => {
  const server = await serve(
    () => {},
    ({ headers }, connection) => {
      // The handshake is done by hand so that the first message can go out in the same write as
      // the answer. The fixed text is the one that the WebSocket standard adds to the key before
      // hashing.
      const key = `${headers['sec-websocket-key']}258EAFA5-E914-47DA-95CA-C5AB0DC85B11`;
      const answer = [
        'HTTP/1.1 101 Switching Protocols',
        'Upgrade: websocket',
        'Connection: Upgrade',
        `Sec-WebSocket-Accept: ${createHash('sha1').update(key).digest('base64')}`,
        'Sec-WebSocket-Protocol: v4.channel.k8s.io\r\n\r\n',
      ].join('\r\n');
      // After the answer comes a complete binary message of three bytes: the number of channel 1
      // and the two characters of the prompt.
      connection.write(Buffer.concat([Buffer.from(answer), Buffer.of(0x82, 3, 1), Buffer.from('$ ')]));
    },
  );
  const client = createClient({ server }, {});
  const socket = await client.connect('/exec', ['v4.channel.k8s.io']);
  // Starts to listen only after `connect` has resolved, so a message that came earlier has to be
  // held back for it.
  const stream = new ChannelStream(socket, { input: 0, output: 1 });
  onTestFinished(() => void stream.destroy());
  expect(String(await once(stream, 'data'))).toBe('$ ');
});

// The columns are the state, whether the connection is open after a minute, how many pings are
// answered, and how many bytes are written beforehand.
test.each([
  ['is in use', true, 10, 0],
  ['is dead', false, 0, 0],
  ['has died after much went through it', false, 1, 1_000_000],
  ['leads to a program that doesn’t read', true, 0, 1_000_000],
])('a connection that %s stays open: %s', async (_state, isOpen, answers, written) => {
  // Without `autoPong`, the test decides which pings are answered.
  const sockets = new WebSocketServer({ noServer: true, autoPong: false });
  const received = vi.fn();
  const arrival = Promise.withResolvers<void>();
  let answered = 0;
  const server = await serve(
    () => {},
    (request, socket) =>
      sockets.handleUpgrade(request, socket, Buffer.alloc(0), webSocket => {
        webSocket.on('message', content => {
          received(String(content));
          arrival.resolve();
        });
        // The answer carries the content of the ping back, from which `ChannelStream` learns how
        // much has been read. In the third row, the first answer confirms 1,000,000 bytes; three
        // more pings go unanswered, and the fifth tick ends the connection, as only the 4 bytes of
        // `next` are open. In the last row nothing is confirmed, so 1,000,000 open bytes exceed
        // 65,536 and it stays. The dead one ends at the fourth tick.
        webSocket.on('ping', content => answered++ < answers && webSocket.pong(content));
      }),
  );
  // Has to come before the stream is made, which starts its interval in the constructor. `sleep`
  // stays real, so pings and answers have time to travel.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const socket = await createClient({ server }, {}).connect('/exec', ['v4.channel.k8s.io']);
  const stream = new ChannelStream(socket, { input: 0, output: 1 });
  onTestFinished(() => void stream.destroy());
  if (written) {
    stream.write(Buffer.alloc(written));
    // On a busy machine, the way would still be full when the connection dies.
    await arrival.promise;
  }
  for (let seconds = 0; seconds < 60; seconds += 10) {
    // The first question has been answered, or not.
    if (seconds === 20) stream.write('next');
    vi.advanceTimersByTime(10_000);
    await sleep(50);
  }
  expect(socket.readyState === socket.OPEN).toBe(isOpen);
  // Only messages keep the other side from ending what isn't used.
  expect(received).toHaveBeenLastCalledWith('');
});

test('says why nothing came: no answer, no login, the words of a proxy, or that the caller gave up', async () => {
  // Paths that aren't named here, such as `/silent`, get no answer at all.
  const server = await serve((request, response) => {
    if (request.url === '/busy') response.writeHead(503).end('try later');
    if (request.url === '/readyz')
      response.writeHead(500).end('[+]ping ok\n[-]etcd failed: reason withheld\nfailed');
    if (request.url === '/page') response.writeHead(502).end('<html>Bad gateway</html>');
  });
  const client = createClient({ server }, {});
  await expect(client.request('/silent', { timeout: 100 })).rejects.toThrow(
    `Unable to reach the cluster at ${server}: The request timed out after 100ms`,
  );
  await expect(client.request('/busy')).rejects.toMatchObject({ status: 503, message: 'try later' });
  // Of the checks in the answer, only the failed one is named, not the one that is `ok`.
  await expect(client.request('/readyz')).rejects.toThrow(
    /^The cluster is not ready yet. It waits for: etcd$/,
  );
  // The page of a proxy is markup that would tell the user little, so the status stands in its
  // place.
  await expect(client.request('/page')).rejects.toThrow('The cluster answered with status 502.');
  const reason = new Error('enough');
  const controller = new AbortController();
  const silent = client.request('/silent', { signal: controller.signal });
  // Lets the request get on its way, so that the abort meets one that is waiting for its answer.
  await sleep(20);
  controller.abort(reason);
  // The very object that the caller gave, not wrapped in a message about the cluster.
  await expect(silent).rejects.toBe(reason);

  // What the program writes to its error output before it fails becomes the reason in the message.
  const failing = createClient(
    { server },
    { exec: { command: 'sh', args: ['-c', 'echo no ticket >&2; exit 1'] } },
  );
  await expect(failing.request('/api')).rejects.toThrow(
    `Unable to log in to the cluster at ${server}: no ticket`,
  );
});
