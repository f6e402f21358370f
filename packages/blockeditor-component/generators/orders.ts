/** How tightly the operator at the top of a code text binds, the tightest first. Numbers of one whole part bind alike. */

/** C++ and JavaScript. */
export const cOrders = {
  ORDER_ATOMIC: 0,
  ORDER_MEMBER: 1.1,
  ORDER_FUNCTION_CALL: 1.2,
  ORDER_UNARY: 3,
  ORDER_LOGICAL_NOT: 3.1,
  ORDER_MULTIPLICATIVE: 5,
  ORDER_MULTIPLICATION: 5.1,
  ORDER_DIVISION: 5.2,
  ORDER_MODULUS: 5.3,
  ORDER_ADDITIVE: 6,
  ORDER_ADDITION: 6.1,
  ORDER_SUBTRACTION: 6.2,
  ORDER_RELATIONAL: 8,
  ORDER_EQUALITY: 9,
  ORDER_LOGICAL_AND: 13,
  ORDER_LOGICAL_OR: 14,
  ORDER_CONDITIONAL: 15,
  ORDER_ASSIGNMENT: 16,
  ORDER_COMMA: 17,
  ORDER_NONE: 99,
};

export type Orders = Readonly<typeof cOrders>;

/** In Python `not` binds more loosely than a comparison, and all comparisons bind alike. */
export const pythonOrders: Orders = { ...cOrders, ORDER_EQUALITY: 8.1, ORDER_LOGICAL_NOT: 12 };

/** An order without the beginning that all share: "ATOMIC", "NONE". */
export type Order = keyof Orders extends `ORDER_${infer Name}` ? Name : never;

/** An outer and an inner order that bind alike and mean the same without parentheses: a && (b && c), a.b(). */
export const associative: [outer: Order, inner: Order][] = [
  ['LOGICAL_AND', 'LOGICAL_AND'],
  ['LOGICAL_OR', 'LOGICAL_OR'],
  ['LOGICAL_NOT', 'LOGICAL_NOT'],
  ['MEMBER', 'MEMBER'],
  ['MEMBER', 'FUNCTION_CALL'],
  ['FUNCTION_CALL', 'MEMBER'],
  ['FUNCTION_CALL', 'FUNCTION_CALL'],
];
