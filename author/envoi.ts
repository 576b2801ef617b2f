// What author tools ask the local server to keep.

export interface Reponse {
  ok?: boolean;
  /** Why it refused. */
  err?: string;
  /** The name that the server has given. */
  nom?: string;
}

/** Sends `corps` to one of the server's requests. Fails when nobody answers. */
export async function envoie(requete: string, corps: unknown): Promise<Reponse> {
  const reponse = await fetch(`./api/${requete}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(corps),
  });
  return reponse.json();
}
