/** "The other side": a form for each operation, which the page builds from the JSON of `GET /control`. */
export const CONTROL_PAGE = /* html */ `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>The other side</title>
<style>
  body { font: 15px/1.4 system-ui, sans-serif; margin: 0; color: #111827; background: #f3f4f6; }
  header { position: sticky; top: 0; display: flex; flex-wrap: wrap; gap: 8px 20px; align-items: center;
    padding: 12px 16px; background: #0b1220; color: #fff; }
  header a { color: #a8ff3e; }
  h1 { font-size: 18px; margin: 0; }
  main { display: grid; grid-template-columns: repeat(auto-fill, minmax(290px, 1fr)); gap: 12px; padding: 16px; }
  form { display: flex; flex-direction: column; gap: 8px; padding: 12px; border-radius: 10px; background: #fff; }
  form[hidden] { display: none; }
  form p { margin: 0; color: #4b5563; }
  label { display: flex; gap: 8px; align-items: center; justify-content: space-between; }
  input, select, button { font: inherit; min-width: 0; padding: 6px 10px; }
  form input:not([type=checkbox]) { width: 55%; }
  button { border: 0; border-radius: 8px; padding: 10px; font-weight: 600; background: #55e83a; cursor: pointer; }
  output { max-height: 120px; overflow: auto; font: 12px monospace; white-space: pre-wrap; overflow-wrap: anywhere; }
  output.failed { color: #b91c1c; }
</style>
<header>
  <h1>The other side</h1>
  <label>Passenger <select id="passenger"></select></label>
  <span id="state"></span>
  <label>Find <input id="find" type="search"></label>
  <a href="/control/driver">The driver's chat and calls</a>
</header>
<main id="operations"></main>
<script type="module">
  const [passenger, state, find, operations] =
    ['passenger', 'state', 'find', 'operations'].map((id) => document.getElementById(id));
  const make = (tag, properties, ...children) => {
    const element = Object.assign(document.createElement(tag), properties);
    element.append(...children);
    return element;
  };

  function field(name, example) {
    const isText = typeof example === 'string';
    const input = typeof example === 'boolean'
      ? make('input', { type: 'checkbox', checked: example })
      : make('input', { value: isText ? example : example === null ? '' : JSON.stringify(example) });
    const read = () => {
      if (input.type === 'checkbox') return input.checked;
      if (isText) return input.value;
      return input.value.trim() === '' ? undefined : JSON.parse(input.value);
    };
    return { name, read, label: make('label', {}, name, input) };
  }

  function form({ call, about, example }) {
    const path = call.split(' ')[1];
    const title = path.split('/').pop().replaceAll('_', ' ');
    const ofPassenger = 'phone' in example && !path.endsWith('/add_passenger');
    const fields = Object.entries(example)
      .filter(([name]) => !(ofPassenger && name === 'phone'))
      .map(([name, value]) => field(name, value));
    const output = make('output');
    async function onsubmit(event) {
      event.preventDefault();
      try {
        const body = Object.fromEntries(fields.map(({ name, read }) => [name, read()]));
        if (ofPassenger) body.phone = passenger.value;
        const headers = { 'content-type': 'application/json' };
        const reply = await fetch(path, { method: 'POST', headers, body: JSON.stringify(body) });
        const { result, detail } = await reply.json();
        if (!reply.ok) throw new Error(typeof detail === 'string' ? detail : JSON.stringify(detail));
        Object.assign(output, { className: '', value: result === null ? 'Done' : JSON.stringify(result, null, 1) });
      } catch (error) {
        Object.assign(output, { className: 'failed', value: error.message });
      }
      await refresh();
    }
    const button = make('button', {}, title[0].toUpperCase() + title.slice(1));
    return make('form', { onsubmit }, button, make('p', {}, about), ...fields.map(({ label }) => label), output);
  }

  async function refresh() {
    const world = await fetch('/control').then((reply) => reply.json()).catch(() => null);
    if (!world) {
      state.textContent = 'The service does not answer.';
      return;
    }
    if (!operations.children.length) {
      const ofDriver = ({ call }) => Number(call.includes('/driver_'));
      operations.append(...world.operations.sort((a, b) => ofDriver(b) - ofDriver(a)).map(form));
    }
    for (const { fullName, phone } of world.passengers) {
      if ([...passenger.options].some(({ value }) => value === phone)) continue;
      passenger.append(new Option(fullName + ', ' + phone, phone));
    }
    const { password, ride } = world.passengers.find(({ phone }) => phone === passenger.value) ?? {};
    state.textContent =
      'Password: ' + (password ?? 'none') + ' · Ride: ' + (ride ?? 'none') + ' · Speed: ' + world.speed;
  }

  passenger.onchange = refresh;
  find.oninput = () => {
    const wanted = find.value.trim().toLowerCase().replaceAll('_', ' ');
    for (const one of operations.children) one.hidden = !one.textContent.toLowerCase().includes(wanted);
  };
  await refresh();
  setInterval(refresh, 2000);
</script>
</html>
`;
