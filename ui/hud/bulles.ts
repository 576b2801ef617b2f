// Speech bubbles of the characters. Nobody speaks yet.

/** Mavine and the rider greet each other. */
export function npcExchange(): void {}

/** Rudo and the rider greet each other. */
export function npcExchangeRudo(): void {}

/** Welcome of the very first game. */
export function _firstPlayHello(): void {}
