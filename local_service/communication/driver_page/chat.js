/*
 * Drives the driver's page: it polls the running rides, shows the chosen one's chat and hands its
 * call socket to `takeCalls`. `shown` pairs the ride on display with the function that closes its
 * sockets, so a switch leaves the old ride first. A chat frame's content is not read; its arrival
 * makes the page load the messages again.
 */
import { takeCalls } from './call.js';

const part = (id) => document.getElementById(id);
const pathOf = (rideId) => `/control/driver/rides/${rideId}`;
const socketOf = (rideId, channel) =>
  new WebSocket(`${location.origin.replace(/^http/, 'ws')}${pathOf(rideId)}/${channel}/ws`);

let shown = { rideId: '', leave() {} };

async function drawMessages(rideId) {
  const { messages } = await (await fetch(`${pathOf(rideId)}/messages`)).json();
  // Another ride may have been chosen during the fetch; its chat must not be overwritten.
  if (rideId !== shown.rideId) return;
  const rows = messages.map(({ sender_role, body }) =>
    Object.assign(document.createElement('li'), { className: sender_role, textContent: body }),
  );
  part('messages').replaceChildren(...rows);
  part('messages').scrollTop = part('messages').scrollHeight;
}

function showRide(rideId) {
  if (rideId === shown.rideId) return;
  shown.leave();
  shown = { rideId, leave() {} };
  part('ride').hidden = !rideId;
  part('no-ride').hidden = Boolean(rideId);
  if (!rideId) return;
  const chat = socketOf(rideId, 'messages');
  chat.onopen = () => drawMessages(rideId);
  chat.onmessage = chat.onopen;
  const endCalls = takeCalls(socketOf(rideId, 'call'));
  shown.leave = () => {
    chat.close();
    endCalls();
  };
}

let listed = '';

async function followRides() {
  const list = await (await fetch('/control/driver/rides')).text();
  // An unchanged list leaves the select alone, so polling does not disturb an open choice.
  if (list === listed) return;
  listed = list;
  const option = ({ id, driver, passenger }) =>
    new Option(`${driver} drives ${passenger}`, id, false, id === shown.rideId);
  part('rides').replaceChildren(...JSON.parse(list).map(option));
  // After the rebuild the select holds the shown ride if it is still listed, otherwise the first.
  showRide(part('rides').value);
}

part('rides').onchange = () => showRide(part('rides').value);

part('composer').onsubmit = async (event) => {
  event.preventDefault();
  const reply = await fetch(`${pathOf(shown.rideId)}/messages`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ body: part('text').value }),
  }).catch(() => null);
  part('failure').textContent = reply?.ok ? '' : 'The message was not sent.';
  if (reply?.ok) part('text').value = '';
};

followRides();
setInterval(followRides, 2000);
