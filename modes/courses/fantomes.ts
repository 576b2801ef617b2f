// Ghost of the record. There is none yet.

export function _fantEteint(): void {}
