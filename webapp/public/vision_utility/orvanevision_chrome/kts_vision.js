/** The page of the older vision sensor's utility. The main window speaks first, and checks all that is sent back to it. */
{
  const bounds = ['uMin', 'uMax', 'uMean', 'vMin', 'vMax', 'vMean'];
  const byId = (id) => document.getElementById(id);
  const make = (tag, properties) => Object.assign(document.createElement(tag), properties);
  // A page opened from a file has the origin 'null', which postMessage refuses as a target, so '*'
  // takes its place.
  const ownOrigin = location.origin === 'null' || location.protocol === 'file:' ? '*' : location.origin;
  let main;
  // The signatures last received; edited() takes from them, by row, the parameters that the table
  // does not show.
  let signatures = [];
  // Set by send(): a config that arrives afterwards counts as the answer, and show() then displays
  // texts.kept.
  let isAnswerDue = false;

  function show({ config, name, texts }) {
    for (const element of document.querySelectorAll('[data-text]'))
      element.textContent = texts[element.dataset.text];
    // Name, six bounds, range: the cells below follow this order, and edited() reads them back by
    // it.
    const columns = [texts.signature, ...bounds, texts.range];
    byId('columns').replaceChildren(...columns.map((textContent) => make('th', { textContent })));
    signatures = config.signatures;
    byId('signatures').replaceChildren(
      ...signatures.map((signature) => {
        const row = make('tr');
        const values = [
          signature.name,
          ...bounds.map((key) => signature.parameters?.[key] ?? 0),
          signature.range,
        ];
        for (const [at, value] of values.entries()) {
          const ariaLabel = `${signature.name} ${columns[at]}`;
          row
            .insertCell()
            .append(make('input', { type: at ? 'number' : 'text', step: 'any', value, ariaLabel }));
        }
        return row;
      }),
    );
    byId('name').textContent = name;
    byId('brightness').value = config.brightness;
    byId('codes').value = config.codes.map((each) => `${each.name} = ${each.code}`).join('\n');
    byId('news').textContent = isAnswerDue ? texts.kept : '';
  }

  const edited = () => ({
    brightness: byId('brightness').valueAsNumber,
    signatures: [...byId('signatures').rows].map((row, place) => {
      // After the name, fields 0 to 5 are the bounds and field 6 is the range. An emptied number
      // field gives NaN.
      const [{ value: name }, ...fields] = row.querySelectorAll('input');
      const numbers = Object.fromEntries(bounds.map((key, at) => [key, fields[at].valueAsNumber]));
      // Later spreads win: type is 0 only if none was received, and the edited numbers and name
      // replace the old ones.
      const parameters = { type: 0, ...signatures[place].parameters, ...numbers, name };
      return { name, parameters, range: fields.at(-1).valueAsNumber };
    }),
    codes: byId('codes')
      .value.split('\n')
      .filter((line) => line.trim())
      .map((line) => {
        // "ball = 12" becomes the name "ball" and the code "12", still text. Without "=" the code
        // is undefined.
        const [name, code] = line.split('=').map((part) => part.trim());
        return { name, code };
      }),
  });

  function send(type, value) {
    isAnswerDue = true;
    main?.postMessage({ type, value }, ownOrigin);
  }

  addEventListener('message', ({ source, origin, data }) => {
    // The first accepted sender becomes main, and messages from any other window are then ignored.
    // Until then send() posts nothing.
    if ((ownOrigin !== '*' && origin !== ownOrigin) || (main && source !== main)) return;
    main = source;
    if (data?.type === 'config') show(data.value);
    if (data?.type === 'name') byId('name').textContent = data.value;
    if (data?.type === 'invalid') byId('news').textContent = data.value;
  });
  byId('keep').onclick = () => send('config', edited());
  byId('read').onclick = () => send('constructors', byId('constructors').value);
  byId('close').onclick = () => close();
}
