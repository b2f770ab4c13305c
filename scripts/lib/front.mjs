/*
 * Relays HTTP requests and WebSocket upgrades from one local port to servers on 127.0.0.1. A
 * request is sent anew and its answer piped back; an upgrade is written out again as text, after
 * which the two sockets are joined.
 */
import http from 'node:http';
import net from 'node:net';

/** One address for several servers: `portFor(path)` names the one that answers. WebSockets pass through as they are. */
export function startFront(port, portFor) {
  const front = http.createServer((request, response) => {
    const { method, url, headers } = request;
    const onward = http.request({ port: portFor(url), host: '127.0.0.1', method, path: url, headers }, (answer) => {
      response.writeHead(answer.statusCode, answer.rawHeaders);
      answer.pipe(response);
    });
    onward.on('error', () => response.writeHead(502).end('The server behind this address has not started yet.'));
    request.pipe(onward);
  });
  front.on('upgrade', (request, socket, head) => {
    const onward = net.connect(portFor(request.url), '127.0.0.1', () => {
      const fields = [];
      // `rawHeaders` alternates names and values: ['Host', 'a', 'Upgrade', 'websocket'] gives two
      // lines. Repeated fields and their order survive.
      for (let i = 0; i < request.rawHeaders.length; i += 2) {
        fields.push(`${request.rawHeaders[i]}: ${request.rawHeaders[i + 1]}`);
      }
      onward.write(`${request.method} ${request.url} HTTP/1.1\r\n${fields.join('\r\n')}\r\n\r\n`);
      // Bytes that came along with the upgrade request go ahead of what the pipe brings.
      onward.write(head);
      onward.pipe(socket).pipe(onward);
    });
    onward.on('error', () => socket.destroy());
    socket.on('error', () => onward.destroy());
  });
  front.listen(port, '127.0.0.1');
  return front;
}
