import { whenDocumentReady } from 'zqs/zqbootstrap';
import { AgentUtils } from 'zqs/zqcore-base';

/** Tells style sheets where the page runs: "zq-browser-safari", "zq-os-ios". */
function _zqApplyAgentClasses(): void {
  const { browser, os } = AgentUtils.getAgentInfo();
  document.documentElement.classList.add(`zq-browser-${browser}`, `zq-os-${os.toLowerCase()}`);
}

whenDocumentReady().then(_zqApplyAgentClasses);
