/** Puts markup on the page that no binding layer binds, and gives its first element. */
export function show<E extends HTMLElement>(markup: string, provider = 'none'): E {
  const host = document.createElement('div');
  host.setAttribute('data-zq-binding-provider', provider);
  host.innerHTML = markup;
  document.body.append(host);
  return host.firstElementChild as E;
}
