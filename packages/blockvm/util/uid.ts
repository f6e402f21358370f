/** No character that would need escaping in markup. */
const alphabet = '!#%()*+,-./:;=?@[]^_`{|}~ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789';
const idLength = 20;

/** A new id. 87 to the power of 20 are enough that nobody checks for repeats. */
export const uid = (): string =>
  Array.from({ length: idLength }, () => alphabet[Math.floor(Math.random() * alphabet.length)]).join('');
