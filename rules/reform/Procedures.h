#pragma once

namespace reform {

// zz_vqxp_exec_standard computes one name of the reform, a field, a reform or standard table or a set, for
// the persons of a condition; zz_vqxp_main_ltx_calculate raises the retired who wait. A run registers
// them itself.
void registerProcedures();

}  // namespace reform
