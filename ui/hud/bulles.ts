// Speech bubbles of the characters. Nobody speaks yet.

/** The character `qui` and the rider greet each other. Neutral: nobody speaks. */
export function npcExchange(_qui: string): void {}

/** Rudo and the rider greet each other. Neutral: nobody speaks. */
export function npcExchangeRudo(): void {}

/** Welcome of the very first game. Neutral: nobody speaks. */
export function _firstPlayHello(): void {}
