/** The file of the page that describes a thing. One function for all, so that every link finds its page. */
export function getPageName(longname: string): string {
  return `${longname.replace(/[^\w.-]+/g, '-')}.html`;
}

/** Members stand on the page of their owner. */
export function getAddress(owner: string, id?: string): string {
  return id === undefined ? getPageName(owner) : `${getPageName(owner)}#${encodeURIComponent(id)}`;
}
